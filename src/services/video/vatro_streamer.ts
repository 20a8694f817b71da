/*
 * Posts a request for video and turns the response into pictures and one final `StreamEnd`. The
 * result code comes from a header, so a refusal is known before the body is read. The body goes
 * through `ImageSequenceReader` piece by piece, and the caller gets its pictures while the
 * download goes on.
 */
import { runtimeService } from "@/services/phone/runtime_service";
import { errorManager } from "@/services/requests/error_manager";
import { logService } from "@/services/requests/log_service";
import { isSafe } from "@/services/requests/sync";
import type { StreamRequests } from "@/wire/events";
import type { Reply } from "@/wire/reply";
import { BrokenSequence, ImageSequenceReader, type Picture } from "./image_sequence";

export type StreamEnd =
  | { kind: "finished" }
  | { kind: "refused"; code: number }
  | { kind: "lost" }
  /** There were no pictures, or they couldn't be read. */
  | { kind: "empty" }
  | { kind: "aborted" };

/**
 * Requests a stream, and calls `show` with each picture as soon as it arrives. Resolves to how the
 * stream ended, and never rejects.
 */
export async function startVatroStream<P extends keyof StreamRequests>(
  path: P,
  body: StreamRequests[P],
  show: (picture: Picture) => void,
  signal: AbortSignal,
): Promise<StreamEnd> {
  const url = runtimeService.getDomain() + runtimeService.getAPI() + path;
  // Logs only the last part of the path, for example "GetVideo" for "Video/GetVideo".
  logService.logRequest(path.slice(path.lastIndexOf("/") + 1), url, body, Date.now());
  if (!isSafe(url)) return { kind: "lost" };
  try {
    const response = await fetch(url, {
      method: "POST",
      headers: { "Content-type": "application/json", validatorType: "1" },
      body: JSON.stringify(body),
      signal,
    });
    const { Response: code, Value } = readResult(response.headers);
    errorManager.setLastGuid(Value);
    const isReadable = code === 0 && response.body;
    const hasPictures = isReadable && (await showPictures(response.body, show, signal));
    // Comes before the other results, since an aborted stream may have delivered pictures and
    // would otherwise count as finished.
    if (signal.aborted) return { kind: "aborted" };
    if (code) return { kind: "refused", code };
    return { kind: hasPictures ? "finished" : "empty" };
  } catch (error) {
    // An abort also makes `fetch` reject, and must not be taken for a lost connection.
    if (signal.aborted) return { kind: "aborted" };
    return { kind: error instanceof BrokenSequence ? "empty" : "lost" };
  }
}

/** Reads the result from a header. Without it the body holds no pictures. */
function readResult(headers: Headers): Partial<Reply> {
  try {
    // JSON without a `Response` counts as code 0. If parsing fails, the code stays undefined, so
    // the body is left unread and the stream ends as "empty".
    const { Response = 0, Value } = JSON.parse(headers.get("Command-Result") ?? "");
    return { Response, Value };
  } catch {
    return {};
  }
}

async function showPictures(
  stream: ReadableStream<Uint8Array>,
  show: (picture: Picture) => void,
  signal: AbortSignal,
): Promise<boolean> {
  const reader = stream.getReader();
  const sequences = new ImageSequenceReader();
  let hasPictures = false;
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done || signal.aborted) return hasPictures;
      for (const picture of sequences.read(value)) {
        hasPictures = true;
        // One chunk can complete several pictures, and `show` itself may lead to an abort, so the
        // signal is checked for each.
        if (!signal.aborted) show(picture);
      }
    }
  } finally {
    // Also ends the download when a broken sequence throws. A failure to cancel is ignored, as the
    // outcome is settled by then.
    reader.cancel().catch(() => {});
  }
}
