/*
 * Tests the screen of SD card recordings with a stubbed list, so no camera is asked. The cases
 * cover which day is shown, which day the date picker starts from, and who may play a recording.
 * The last one checks how a file name is parsed, without any screen.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { startPlayback } from "@/services/cameras/hd_camera_player";
import { getParsedRecordedVideo, sdCards } from "@/services/cameras/sd_card";
import { userManager } from "@/services/users/user_manager";
import { hdCamera } from "@/testing/devices";
import SdCardRecordings from "./sd_card_recordings";

// With `spy: true` the module keeps its own code, but its exports can be watched and stubbed, as
// startPlayback is below.
vi.mock("@/services/cameras/hd_camera_player", { spy: true });

const model = hdCamera();
/**
 * Two recordings are of 1 May 2026 and one is of 3 May, which leaves 2 May as a day without any.
 */
const recordings = [
  { filePath: "20260501083000_0100000" },
  { filePath: "20260501120500_0010000" },
  { filePath: "20260503120500_0000000" },
];

beforeEach(() => {
  vi.spyOn(sdCards, "recordingsOf").mockReturnValue(recordings);
});

/**
 * The date travels as text in milliseconds, as it would in an address. Months count from 0, so
 * `new Date(2026, 4, 3)` is 3 May.
 */
const open = (date?: Date) =>
  new SdCardRecordings({ model, params: date && { date: String(date.getTime()) } }).render();
const titles = ({ el }: SdCardRecordings) =>
  [...el.querySelectorAll(".row-title")].map(({ textContent }) => textContent);

test("an SD card's recordings are shown for the chosen day, and at first for the day of the first recording", () => {
  expect(titles(open())).toEqual(["08:30:00 AM", "12:05:00 PM"]);
  expect(titles(open(new Date(2026, 4, 3)))).toEqual(["12:05:00 PM"]);
  expect(open(new Date(2026, 4, 2)).el.textContent).toContain("No videos");
});

test('after a failed "Update", "Date Selection" begins with the day on show', () => {
  const screen = open();
  // The list is gone after the screen was drawn. The tap must still pass on the day that was
  // drawn, since working it out again without recordings would give today.
  vi.mocked(sdCards.recordingsOf).mockReturnValue(undefined);
  screen.find(".icon-button")?.click();
  const shown = new Date(2026, 4, 1, 8, 30).getTime();
  expect(location.hash).toBe(`#datepickerProvisionOneDay/${model.id}/${shown}`);
});

test("a recording on an SD card plays only if the user may watch recorded video", () => {
  const play = vi.mocked(startPlayback).mockResolvedValue();
  const mayWatch = vi.spyOn(userManager, "canCurrentUserSeeComfortVideo");
  const tap = (part: string) => open().el.querySelector<HTMLElement>(part)?.click();
  // A right that isn't known counts as missing.
  mayWatch.mockReturnValue(undefined);
  tap(".play-button");
  expect(play).not.toHaveBeenCalled();
  mayWatch.mockReturnValue(true);
  // Each tap opens a new screen and hits its first row, hence two equal calls.
  for (const part of [".play-button", ".row-title"]) tap(part);
  expect(play.mock.calls).toEqual([
    [model, recordings[0]],
    [model, recordings[0]],
  ]);
});

test("a recording's file name says what made the camera record, such as a movement", () => {
  // The place of the "1" decides: first "rec", second "motion", third "gpio". Without any "1" the
  // type is "rec" again.
  const kinds = ["10000000", "01000000", "00100000", "00000000"].map(
    (flags) => getParsedRecordedVideo({ filePath: `20260501083000${flags}` }).type,
  );
  expect(kinds).toEqual(["rec", "motion", "gpio", "rec"]);
});
