import { isEqual } from "underscore";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { texts } from "@/i18n/manager";
import { fromHere } from "@/lib/screen_router";
import type { RecordingSettings, SdCard, SdCardRecording } from "@/platform/plugin_actions";
import type { Device } from "@/services/devices/device";
import { withSpinner } from "@/services/requests/waits";
import { forHub, untilSessionEnds } from "@/services/session/lifetime";
import { askCamera, builtAs, clockOfPhone } from "./hd_camera_access";
import { tellEnd } from "./hd_camera_messages";

const patience = 15_000;
const listTime = 30_000;
const formatTime = 30_000;

/** The length that every recording has, in seconds. */
const recordTime = 15;

const sdCardStatus = {
  notInserted: 0,
  inserted: 1,
  recording: 2,
  unreadable: 3,
  beingFormatted: 4,
  needsFormat: 5,
} as const;

/** Whether the card is not inserted, unreadable, or was never formatted. */
export const sdCardIsMissing = (status: number): boolean =>
  status === sdCardStatus.notInserted ||
  status === sdCardStatus.unreadable ||
  status === sdCardStatus.needsFormat;

export const recordModes = { none: 0, always: 1, onMotion: 2 } as const;
export const sensitivities = { low: 9, medium: 5, high: 1 } as const;

interface Held {
  /** With the user's edits. */
  card?: SdCard;
  edits?: Partial<RecordingSettings>;
  /** Those of the camera that was asked last. `all` is missing until it has answered. */
  recordings?: { of: Device["id"]; all?: SdCardRecording[] };
  isFormatting?: boolean;
}

/**
 * The SD card of the camera that the user is working with. Triggers "change" when the card was read
 * or edited, and "provision:recordedVideosReceived" when its recordings were loaded.
 */
class SdCardService extends Vent {
  held: Held = {};
  /** The card as the camera last reported it. */
  #reported: SdCard | undefined;
  /** The camera whose card was requested last. */
  #asked: Device["id"] | undefined;

  reset(): void {
    this.held = {};
  }

  /**
   * Reads a camera's card. Resolves to `undefined` if the camera doesn't answer in time, but a
   * later answer is still used.
   */
  async read(camera: Device, isQuiet = false): Promise<SdCard | undefined> {
    this.held.card = undefined;
    this.#asked = camera.id;
    const { isHere } = fromHere();
    const keep = (card: SdCard) => {
      if (this.#asked !== camera.id) return;
      this.held.card = { ...card, ...this.held.edits };
      this.#reported = card;
      this.trigger("change");
    };
    const action = "sdCardGetSettings";
    const outcome = await askCamera(
      camera,
      action,
      { timeout: 10_000 },
      {
        limit: patience,
        isQuiet,
        later: (answer) => answer.kind === "done" && keep(answer.result),
      },
    );
    if (outcome.kind === "done") {
      keep(outcome.result);
      return outcome.result;
    }
    if (!isQuiet && isHere()) tellEnd(action, outcome);
    return undefined;
  }

  /** Changes the settings that the next save sends. */
  edit(fields: Partial<RecordingSettings>): void {
    if (!this.held.card) return;
    this.held.edits = { ...this.held.edits, ...fields };
    this.held.card = { ...this.held.card, ...fields };
    this.trigger("change");
  }

  /** Whether there are unsaved changes. */
  isEdited = () => !isEqual({ ...this.#reported, ...this.held.edits }, this.#reported ?? {});

  /**
   * Saves the card's settings. `saved` is also called if the camera answers after the time limit.
   */
  async save(camera: Device, card: SdCard, saved: () => void): Promise<void> {
    const action = "sdCardSetSettings";
    const { recordMode, recordAudioEnabled, motionArmedEnabled, motionSensitivity } = card;
    const outcome = await askCamera(
      camera,
      action,
      { recordMode, recordAudioEnabled, recordTime, motionArmedEnabled, motionSensitivity },
      {
        limit: patience,
        spinner: true,
        later: (answer) => answer.kind === "done" && saved(),
      },
    );
    if (outcome.kind === "done") saved();
    else tellEnd(action, outcome);
  }

  /**
   * Formats the card. The camera doesn't report when it has finished, so this takes a fixed time.
   * Resolves to whether the card has to be read again.
   */
  async format(camera: Device): Promise<boolean> {
    const session = untilSessionEnds();
    this.held.isFormatting = true;
    const action = "sdCardFormat";
    const outcome = await askCamera(
      camera,
      action,
      {},
      { limit: formatTime, spinner: true, isAwaited: () => false },
    );
    if (session.aborted) return false;
    this.held.isFormatting = false;
    if (outcome.kind !== "timeUp") {
      tellEnd(action, outcome);
      return false;
    }
    this.held.card = undefined;
    this.trigger("change");
    return true;
  }

  /** Returns a camera's recordings, or `undefined` until they are loaded. */
  recordingsOf({ id }: Device): SdCardRecording[] | undefined {
    const { recordings } = this.held;
    return recordings?.of === id ? recordings?.all : undefined;
  }

  /**
   * Loads a camera's recordings. Resolves to whether that succeeded, and shows a message after a
   * failure, unless the user has left.
   */
  async list(camera: Device): Promise<boolean> {
    this.held.recordings = { of: camera.id };
    const { isHere } = fromHere();
    const action = "sdCardGetRecordedVideos";
    const details = { ...builtAs(), recordsCount: -1, maxRecordsPerPage: 500, timeout: listTime };
    const outcome = await withSpinner(() =>
      askCamera(camera, action, details, { limit: listTime + patience }),
    );
    if (outcome.kind !== "done") {
      if (isHere()) tellEnd(action, outcome);
      return false;
    }
    // The user may have opened the list of another camera meanwhile.
    if (this.held.recordings?.of !== camera.id) return false;
    this.held.recordings = { of: camera.id, all: outcome.result };
    this.trigger("provision:recordedVideosReceived", camera);
    return true;
  }
}

export const sdCards = forHub(new SdCardService());

/** Sets a camera's clock to the phone's time, and shows whether that worked. */
export async function setCameraTime(camera: Device): Promise<void> {
  const tell = () => {
    const { ipCamerasSetTimeAccordingToPhoneSuccessToastMessage: message } =
      texts.ipCameraManagerSection;
    PubSubService.publish("openToast", message);
  };
  const outcome = await askCamera(camera, "setTime", clockOfPhone(), {
    limit: patience,
    later: (answer) => answer.kind === "done" && tell(),
  });
  if (outcome.kind === "done") tell();
  else tellEnd("setTime", outcome);
}

/** Reads from a recording's file name when it begins, and what made the camera record. */
export function getParsedRecordedVideo({ filePath }: SdCardRecording): {
  date: Date;
  type: "motion" | "gpio" | "rec";
} {
  const [year = 0, month = 1, ...rest] = (/^(....)(..)(..)(..)(..)(..)/.exec(filePath) ?? [])
    .slice(1)
    .map(Number);
  const [day, hours, minutes, seconds] = rest;
  const [, isByMotion, isByInput] = filePath.slice(-8);
  return {
    date: new Date(year, month - 1, day, hours, minutes, seconds),
    type: isByInput === "1" ? "gpio" : isByMotion === "1" ? "motion" : "rec",
  };
}
