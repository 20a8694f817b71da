/*
 * Checks two things about the players' frame. The first test renders real player screens and looks
 * for "is-past" on the stage, which only the ended live views may carry. The second builds a small
 * view around PlayerFrame and steps through its bar timer with fake time, a stubbed media query
 * and taps.
 */
import { html } from "lit-html";
import { expect, test, vi } from "vitest";
import { View } from "@/base/view";
import { cloudCamera } from "@/testing/devices";
import CloudCameraPlayer from "./ip_camera_manager_player";
import IpdPlayerScreen from "./ipdplayer";
import { PlayerFrame } from "./player_frame";

const model = cloudCamera();
/**
 * These params turn CloudCameraPlayer from a live view into stored video. IpdPlayerScreen gets
 * them either way and goes by `isLive`.
 */
const params = { id: "1", recordedDate: "2026-05-04", recordedTime: "00:20" };

test.each([
  [
    "a live view of a hub's own camera has ended, its last picture is dimmed",
    () => new IpdPlayerScreen({ isLive: true, params }),
    true,
  ],
  [
    "a clip of a hub's own camera has ended, its last picture isn't dimmed",
    () => new IpdPlayerScreen({ isLive: false, params }),
    false,
  ],
  [
    "a cloud camera's live view has ended, its last picture is dimmed",
    () => new CloudCameraPlayer({ model }),
    true,
  ],
  [
    "a cloud camera's stored video has ended, its last picture isn't dimmed",
    () => new CloudCameraPlayer({ model, params }),
    false,
  ],
])("when %s", (_name, open, isPast) => {
  vi.spyOn(console, "log").mockReturnValue();
  const screen = open().render();
  expect(screen.find(".player-stage")?.classList.contains("is-past")).toBe(isPast);
  screen.remove();
});

test("on a phone held sideways the bars disappear during a live view, come back when it ends, and stay", () => {
  vi.useFakeTimers();
  // PlayerFrame reads `matches` and listens for "change", so an EventTarget with that field is
  // enough. It has to be in place before the view is built, because the frame calls matchMedia
  // while its fields are set up.
  const sideways = Object.assign(new EventTarget(), { matches: true });
  vi.spyOn(window, "matchMedia").mockReturnValue(sideways as MediaQueryList);
  let isPast = false;
  class Player extends View {
    readonly frame = new PlayerFrame(this, 4000);
    override template() {
      const picture = html`<img class="player-picture" alt="" />`;
      return this.frame.draw({ picture, ratio: 1, isLoading: false, isPast, top: "", bottom: "" });
    }
  }
  const player = new Player().render();
  const isBare = () => player.find(".player")?.classList.contains("is-bare");
  const wait = () => vi.advanceTimersByTime(4000);
  player.frame.keepBars();
  expect(isBare()).toBe(false);
  wait();
  expect(isBare()).toBe(true);
  // The frame still holds its bare state here; `isPast` alone makes draw leave the class out.
  isPast = true;
  player.render();
  expect(isBare()).toBe(false);
  // The first tap finds the frame bare, so it starts the timer anew; after 4000 ms the frame is
  // bare again, which the second tap repeats. The bars have to stay in view throughout.
  for (let tap = 0; tap < 2; tap++) {
    player.find(".player-stage")?.click();
    expect(isBare()).toBe(false);
    wait();
    expect(isBare()).toBe(false);
  }
  // The tap on "Play" lands on the lower bar.
  isPast = false;
  player.find(".player-bar.is-bottom")?.click();
  expect(isBare()).toBe(false);
  wait();
  expect(isBare()).toBe(true);
  player.remove();
  vi.useRealTimers();
});
