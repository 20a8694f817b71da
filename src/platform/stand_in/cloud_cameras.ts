/*
 * Answers the calls for cloud cameras and their video streams with fixed results after a delay.
 * The streams work through events instead: the app registers a callback for each event, and
 * starting a stream raises "start" and then a "frame" every half second until a stop clears the
 * timer. An event without a callback is dropped, so callbacks have to be registered before the
 * start.
 */
import type { Played } from ".";
import { after } from "./wait";

const done = () => after(800, {});

export const cloudCameras: Played<"CameramanagerPlugin"> = {
  setData: done,
  startSniffer: () => after(2500, { mac: "00:1B:44:11:3A:C1" }),
  stopSniffer: done,
  addCamera: done,
  getWiFiNetworks: () => after(2500, [{ ssid: "Home", security: 4, mac: "" }]),
  setWiFiNetworkSettings: done,
};

const listeners = new Map<string, (result: never) => void>();
let frames: ReturnType<typeof setInterval> | undefined;

/**
 * The undefined result means "no answer yet", so the callback is kept and can be called many
 * times. Registering the same event again replaces the earlier callback.
 */
const listen = (event: string) => (_: unknown, answer: (result: never) => void) => {
  listeners.set(event, answer);
  return undefined;
};
const raise = (event: string, result: unknown = {}) => listeners.get(event)?.(result as never);

function stop() {
  clearInterval(frames);
  raise("stop");
  return {};
}

/** Plays one stream at a time. The pictures come from the development server. */
export const streams: Played<"CameraManagerVideoStreamingPlugin"> = {
  initWithVideoServerIp: () => after(1000, { streamer: "1" }),
  onDidStart: listen("start"),
  onDidStop: listen("stop"),
  onDidReceiveMjpgFrame: listen("frame"),
  onDidReceiveBadMjpgStream: listen("bad"),
  onDidReceiveCameraSnapshotFromStream: listen("snapshot"),
  startStreamer() {
    raise("start");
    // Without this, a second start would lose the handle of the first timer, which would then run
    // on.
    clearInterval(frames);
    frames = setInterval(() => raise("frame", { timestamp: Date.now() }), 500);
    return {};
  },
  shouldMuteAudio: done,
  stopStreamer: stop,
  stopAndDeleteStreamer: stop,
  fetchSnapshotFromStream() {
    raise("snapshot");
    return {};
  },
};
