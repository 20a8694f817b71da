/*
 * Answers the calls for local cameras from fixed lists and from state that lasts until the page
 * reloads: the joined network, the card's settings and the open player. Most actions resolve with
 * their result after a delay. The two that play video return undefined and report through their
 * callback instead, once when the player's window opens and once when it closes.
 */
import type { PlayerReport, SdCard, SdCardRecording } from "@/platform/plugin_actions";
import type { Played } from ".";
import { after } from "./wait";
import { openWindow } from "./window";

const found = [
  { cameraId: "LVHD0000000001A", cameraMac: "00:1B:44:11:3A:01" },
  { cameraId: "LVHD0000000002B", cameraMac: "00:1B:44:11:3A:02" },
];

const networks = [
  { ssid: "Home", security: 4, mac: "5C:49:79:00:00:01", dbm0: 88 },
  { ssid: "Home, upstairs (2.4 GHz) & workshop", security: 4, mac: "5C:49:79:00:00:02", dbm0: 61 },
  { ssid: "Café <Guests>", security: 0, mac: "5C:49:79:00:00:03", dbm0: 34 },
];

/**
 * `setWifi` changes this and `getCurrentWifi` reports it, so a change of network can be seen
 * afterwards.
 */
let ssid = "Home";

const card: SdCard = {
  sdCardStatus: 1,
  sdCardTotalSpace: 15_193,
  sdCardOccupiedSpace: 6012,
  recordMode: 2,
  recordAudioEnabled: true,
  recordTime: 15,
  motionArmedEnabled: true,
  motionSensitivity: 5,
};

/** The recordings are of today, so that there is always something to see. */
function listRecordings(): SdCardRecording[] {
  const digits = (number: number) => String(number).padStart(2, "0");
  const now = new Date();
  // Months count from 0, hence the added 1. On 5 March 2024 this gives "20240305", and the first
  // file is "20240305000412_010.h264".
  const day = `${now.getFullYear()}${digits(now.getMonth() + 1)}${digits(now.getDate())}`;
  return ["000412_010", "013055_000", "020107_011"].map((rest) => ({
    filePath: `${day}${rest}.h264`,
  }));
}

let player: { close(): void } | undefined;

function play(name: string, action: string, report: (state: PlayerReport) => void): void {
  player?.close();
  const picture = document.createElement("img");
  picture.alt = "What the camera sees";
  let isOpen = true;
  // Each picture that has loaded asks for the next one, so the pace follows the server. The time
  // in the address makes it a new one, so the browser fetches it again. Closing the window ends
  // the chain, and so does a picture that fails to load, because only `onload` continues it.
  const showNext = () => {
    if (isOpen) picture.src = `/simulated-camera/${Date.now()}.jpg`;
  };
  picture.onload = showNext;
  showNext();
  const state = { action, isDownloadInProgress: false };
  player = openWindow(name, picture, ["Close the player"], () => {
    isOpen = false;
    player = undefined;
    report({ ...state, state: "stopped" });
  });
  report({ ...state, state: "started" });
}

const done = () => after(800, {});

/** Cameras on the phone's own network. */
export const hdCameras: Played<"ProvisionPlugin"> = {
  initConfig: done,
  initService: done,
  disconnectCamera: done,
  // The camera takes on the new password, so the answer returns it as `cameraPassword`.
  addCamera: ({ cameraId, cameraMac, cameraUsername, cameraNewPassword }) =>
    after(4000, { cameraId, cameraMac, cameraUsername, cameraPassword: cameraNewPassword }),
  searchCameras: () => after(2500, found),
  stopSearchCameras: done,
  deleteCamera: done,
  getCurrentWifi: () => after(800, { ssid }),
  searchWifi: () => after(2500, networks),
  stopSearchWifi: done,
  setWifi({ mac }) {
    // The app names the network by its `mac`: one ending in 03 selects "Café <Guests>". An unknown
    // one leaves the current network as it is.
    ssid = networks.find((network) => network.mac === mac)?.ssid ?? ssid;
    return after(2500, {});
  },
  playLiveVideo: ({ cameraName }, answer) => {
    // Nothing is returned as the answer, because the callback has to report twice: "started" after
    // this delay and "stopped" later.
    setTimeout(() => play(cameraName, "playLiveVideo", answer), 1500);
    return undefined;
  },
  sdCardPlayRecordedVideo: ({ cameraName }, answer) => {
    setTimeout(() => play(cameraName, "sdCardPlayRecordedVideo", answer), 1500);
    return undefined;
  },
  stopLiveVideo() {
    player?.close();
    return done();
  },
  sdCardGetRecordedVideos: () => after(1500, listRecordings()),
  sdCardFormat() {
    card.sdCardOccupiedSpace = 0;
    return done();
  },
  // Hands out a copy, so that changes to the answer don't reach the card before
  // `sdCardSetSettings` is called.
  sdCardGetSettings: () => after(1000, { ...card }),
  sdCardSetSettings(settings) {
    // Only these four values are taken over. The card's space, its status and `recordTime` stay as
    // they were.
    const { recordMode, recordAudioEnabled, motionArmedEnabled, motionSensitivity } = settings;
    Object.assign(card, { recordMode, recordAudioEnabled, motionArmedEnabled, motionSensitivity });
    return done();
  },
  setTime: done,
};
