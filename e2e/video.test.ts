/*
 * Plays clips and live views, filters the history and checks dates, lists and messages around
 * them. A test changes the simulated house, waits until the page shows it, and compares what the
 * app has asked the server for with what the user sees. `hubTime` and `day` work out the expected
 * dates on the hub's clock, independently of the app. Several tests measure where a row stands
 * before and after a detour, which makes sense only with the same window size. Where the number of
 * requests is compared, the order of steps matters, since each load counts.
 */
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, expect, test } from "vitest";
import { codes } from "../src/codes";
import {
  closeApps,
  closeBrowser,
  enterPin,
  goTo,
  holdAnswer,
  nextPoll,
  openApp,
  tap,
} from "./support/app";

afterEach(closeApps);
afterAll(closeBrowser);

/**
 * The text may stand anywhere in the row. Several rows can match, so callers that need a single
 * one add `first()`.
 */
const row = (page: Page, text: string) => page.getByRole("listitem").filter({ hasText: text });
/** Returns a time on the clock of a hub that is `offset` minutes ahead of UTC. */
const hubTime = (hoursAgo: number, offset = 0) =>
  new Date(Date.now() + (offset - hoursAgo * 60) * 60_000).toISOString();
/**
 * A negative number gives a day to come: `day(-1)` is tomorrow. With an offset of 840 minutes,
 * 12:00 UTC on May 4 is 02:00 on May 5 at the hub, so `day(0, 840)` ends in "05-05".
 */
const day = (daysAgo: number, offset = 0) => hubTime(daysAgo * 24, offset).slice(0, 10);

test("the history lists an alarm, and the alarm's video clip can be played and sent by email", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true });
  const house = simulator.house();
  // The clip is there at once.
  house.hub.stepTime = 0;
  house.alarm("intrusion", "Kitchen window");
  await page.getByText("Intrusion", { exact: true }).first().waitFor();
  // New events are at the front of the list, so the first one is the clip that the alarm has just
  // caused.
  const [clip] = house.hub.events;
  await goTo(page, "#history");
  await row(page, "Intrusion alarm activated").first().getByText("Kitchen window").waitFor();
  await row(page, "Security video taken").first().getByRole("button", { name: "Play" }).click();
  await page.getByRole("img", { name: "Recorded Video" }).waitFor();
  await page.getByText("Security", { exact: true }).waitFor();
  expect(simulator.sent("GetVideo")).toMatchObject([{ videoId: clip?.ImageGroupId }]);

  await tap(page, "Send");
  await page.getByText("Email sent to demo@example.com").waitFor();
  expect(house.outbox).toMatchObject([{ to: "demo@example.com" }]);
  expect(simulator.sent("SendVideoViaEmail")).toMatchObject([
    { videoSessionId: clip?.ImageGroupId },
  ]);

  // The clip ends by itself and is shown again without another download.
  const control = page.getByRole("button", { name: "Play" });
  const isPlaying = (pressed: boolean) =>
    control.and(page.locator(`[aria-pressed=${pressed}]`)).waitFor();
  await isPlaying(false);
  // The wait starts together with the click. The clip is short, and a wait begun after the click
  // could miss the time in which it plays.
  await Promise.all([isPlaying(true), control.click()]);
  expect(simulator.sent("GetVideo")).toHaveLength(1);

  await page.reload();
  // A reload makes the app ask for the PIN again. The clip must then open from the address alone.
  await enterPin(page);
  await page.getByRole("img", { name: "Recorded Video" }).waitFor();
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('filters for devices and dates change the history only after "OK"', async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#history" });
  const door = simulator.house().device("Front door");
  // The icon is there only while a filter is in force, so it tells when the filters have been
  // applied and when they have been cleared.
  const mark = page.getByRole("link", { name: "FILTERS" }).locator(".icon");
  await row(page, "Front door").first().waitFor();
  const openFilters = () => page.getByRole("link", { name: "FILTERS" }).click();
  const doorSwitch = page.getByRole("switch", { name: "Front door Door" });

  await openFilters();
  await doorSwitch.click();
  await tap(page, "Cancel");
  await openFilters();
  // "Cancel" has thrown away the first click. The next click therefore turns the switch off, and
  // not on again.
  expect(await doorSwitch.isChecked()).toBe(true);
  await doorSwitch.click();
  await page.getByRole("link", { name: /^Date/ }).click();
  // `day(-1)` is tomorrow, which is refused. The page stays open, so the date can be corrected to
  // a week ago.
  await page.getByLabel("From:").fill(day(-1));
  await tap(page, "OK");
  await page.getByText("Start / End days shouldn't be set to a future date.").waitFor();
  await tap(page, "Close");
  await page.getByLabel("From:").fill(day(7));
  await tap(page, "OK");
  await page.getByLabel("From:").waitFor({ state: "detached" });
  // The switch has kept its state while the dates were chosen.
  await expect.poll(() => doorSwitch.isChecked()).toBe(false);
  // The "OK" before only closed the dates. The one here belongs to the filters and applies both
  // the switch and the dates.
  await tap(page, "OK");
  await mark.waitFor();
  const events = page.getByRole("list", { name: "History" });
  await events.getByText("Hall camera").first().waitFor();
  expect(await events.getByText("Front door", { exact: true }).count()).toBe(0);
  // `at(-1)` takes the latest request. Its `deviceNameList` holds the device that was switched
  // off, not those left on. `toDate` is a day after the last day shown, so that today's events are
  // included.
  expect(simulator.sent("GetEventsHistory").at(-1)).toMatchObject({
    deviceNameList: String(door.PkId),
    fromDate: day(7),
    toDate: day(-1),
  });

  // Leaving without "OK" changes nothing.
  await openFilters();
  await doorSwitch.click();
  await page.getByRole("link", { name: "Video" }).click();
  // The question has several buttons, and the last one leaves the page, as the list of cameras
  // shown next proves.
  await page.getByRole("alertdialog").getByRole("button").last().click();
  await page.getByText("Main Hub cameras").waitFor();
  await goTo(page, "#history");
  await openFilters();
  // The click before leaving had turned the switch on. That it is off again shows that only a
  // choice confirmed with "OK" is remembered.
  await expect.poll(() => doorSwitch.isChecked()).toBe(false);
  await tap(page, "CLEAR FILTERS");
  await row(page, "Front door").first().waitFor();
  await mark.waitFor({ state: "detached" });
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test('a history that fails to load shows "No Response", and not "No events found"', async () => {
  const { page, simulator } = await openApp({ loggedIn: true });
  // Set before the page is opened, so it hits the first load. It is used up by that, and "Retry"
  // gets a proper answer.
  simulator.faults.add({ status: 500 }, { on: "GetEventsHistory" });
  await goTo(page, "#history");
  await page.getByRole("alertdialog").getByRole("button").first().click();
  await page.getByText("No Response").first().waitFor();
  expect(await page.getByText("No events found").count()).toBe(0);
  await tap(page, "Retry");
  await row(page, "Front door").first().waitFor();
});

test("a live view ends when an alarm begins or the user leaves", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#videos" });
  const house = simulator.house();
  const { Id } = house.device("Hall camera");
  // Elements of this class are present only while live pictures are coming in, so the test uses
  // them as the sign of a running view.
  const lit = page.locator(".rec-on");
  await tap(page, "Play: Hall camera");
  await page.getByRole("img", { name: "Live Video" }).waitFor();
  await lit.waitFor();
  await goTo(page, "#history");
  // The request goes out some time after the page has changed, so it is polled for. The list must
  // hold this one entry only.
  await expect.poll(() => simulator.sent("StopVideo")).toMatchObject([{ cameraId: Id }]);

  await goTo(page, "#videos");
  const cameras = page.getByRole("list", { name: "Main Hub cameras" });
  await cameras.getByText("Hall camera", { exact: true }).click();
  // The previous player may still be sliding out.
  await page.locator(".player-stage:not(.is-past) .player-picture").waitFor();
  house.alarm("intrusion", "Kitchen window");
  await lit.waitFor({ state: "detached" });
  // An attribute is always text, so the comparison is with the word "false" and not with the
  // boolean.
  await expect
    .poll(() => page.getByRole("button", { name: "Play" }).getAttribute("aria-pressed"))
    .toBe("false");
  // The last picture is dimmed, since it is no longer live.
  const picture = page.locator(".player-picture");
  // The computed style is read inside the page, because the value comes from a style sheet and not
  // from the element itself. It is returned as text.
  expect(await picture.evaluate((last) => getComputedStyle(last).opacity)).toBe("0.4");
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("if a live view can't start, a message says why", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#videos" });
  const answer = page.getByRole("alertdialog");
  const play = () => tap(page, "Play: Hall camera");
  simulator.faults.add({ refuse: 70 }, { on: "StartVideo" });
  await play();
  await answer.getByText(/^Another live video view is in process/).waitFor();
  await tap(page, "Close");
  await page.getByText("Main Hub cameras").waitFor();

  for (const member of simulator.house().hub.members) member.canViewComfortVideo = false;
  // The page shows this class once a poll has brought the lost permission. Playing any sooner
  // could still send a request.
  await page.locator(".disabled_new").first().waitFor();
  await play();
  await answer.getByText("You don't have the permissions to view live videos.").waitFor();
  // The one request is the refused one from before. Without the permission the app shows its
  // message and doesn't ask the server at all.
  expect(simulator.sent("StartVideo")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("after playing a clip, the user is back at the same place in the list of clips", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, address: "#videos" });
  const { events } = simulator.house().hub;
  const filmed = events.filter(({ ImageGroupId }) => ImageGroupId);
  // Puts four more copies in front, in the simulator's own array. With n clips the list grows to
  // 5n, so the row with index 50 used below needs at least 11 of them.
  events.unshift(...filmed, ...filmed, ...filmed, ...filmed);
  await tap(page, "Recorded Video: Hall camera");
  await page.getByLabel("From:").fill(day(20));
  await tap(page, "OK");
  const clips = page.getByRole("list", { name: "Videos" }).getByRole("listitem");
  await clips.first().waitFor();
  const { PkId } = simulator.house().device("Hall camera");
  const asked = simulator.sent("GetEventsHistory");
  // The list is loaded with one request for this camera. As in the history, the end is the day
  // after today.
  expect(asked).toMatchObject([{ deviceNameList: PkId, fromDate: day(20), toDate: day(-1) }]);

  // A locator is a search and not an element, so after going back it finds the row with the same
  // index in the list drawn anew.
  const clip = clips.nth(50);
  const place = () => clip.evaluate((el) => Math.round(el.getBoundingClientRect().top));
  await clip.scrollIntoViewIfNeeded();
  const before = await place();
  await clip.getByRole("button", { name: "Play" }).click();
  const picture = page.getByRole("img", { name: "Recorded Video" });
  await picture.waitFor();
  // In a wide window a key brings the hidden bars back.
  await page.setViewportSize({ width: 844, height: 390 });
  // A click on the picture hides the bars, which the class on the player shows. The Tab key then
  // moves the focus into a bar, and that alone must make it visible.
  await picture.click();
  await page.locator(".player.is-bare").waitFor();
  await page.keyboard.press("Tab");
  const bar = page.locator(".player-bar:has(:focus)");
  await expect.poll(() => bar.evaluate((el) => getComputedStyle(el).opacity)).toBe("1");
  // A wide window lays the list out differently, so the place can be compared only in the narrow
  // one.
  await page.setViewportSize({ width: 390, height: 844 });
  await tap(page, "Back");
  await clip.waitFor();
  await expect.poll(place).toBe(before);
  // Still one request: the list was brought back as it was, and not loaded again.
  expect(simulator.sent("GetEventsHistory")).toHaveLength(1);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("after a clip was watched with the phone on its side, the history is at the same place once it is upright", async () => {
  const { page, errors } = await openApp({ loggedIn: true, address: "#history" });
  const clip = page.getByRole("button", { name: "Play" }).last();
  await clip.scrollIntoViewIfNeeded();
  // There is no box while the button isn't visible. The 0 then fails the comparison, and the poll
  // tries again.
  const place = async () => (await clip.boundingBox())?.y ?? 0;
  const before = await place();
  await clip.click();
  await page.getByRole("img", { name: "Recorded Video" }).waitFor();
  await page.setViewportSize({ width: 844, height: 390 });
  // The list is opened while the window is still wide, and is turned upright only after that. Its
  // place has to survive the new layout too.
  await tap(page, "Back");
  await page.getByRole("list", { name: "History" }).waitFor();
  await page.setViewportSize({ width: 390, height: 844 });
  // With -1 as the precision the values may differ by less than 5 pixels, half of 10.
  await expect.poll(place).toBeCloseTo(before, -1);
  expect(errors).toEqual([]);
});

test("after a pause, the history and the list of clips show what happened meanwhile, and stay at the same place", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true, phone: {} });
  const house = simulator.house();
  const device = house.device("Hall camera");
  const filmed = house.hub.events.filter(({ ImageGroupId }) => ImageGroupId);
  // Every event now has a clip, and each stands in the list three times. The copies are the same
  // objects, which matters for the comparison with `oldest` below.
  house.hub.events = [...filmed, ...filmed, ...filmed];
  const loads = () => simulator.sent("GetEventsHistory").length;
  const rowsOf = (name: string) => page.getByRole("list", { name }).getByRole("listitem");
  const placeOf = async (el: Locator) => (await el.boundingBox())?.y ?? 0;
  /** Puts the phone away while the camera records a clip. */
  const lookAway = async () => {
    // The clip has to be recorded between pause and resume, so that the app can learn of it only
    // after coming back.
    await page.evaluate(() => window.pretendPhone.pause());
    house.hub.note(411, { device, hasClip: true });
    await page.evaluate(() => window.pretendPhone.resume());
    await enterPin(page);
  };

  await goTo(page, "#history");
  const events = rowsOf("History");
  await events.last().scrollIntoViewIfNeeded();
  const count = await events.count();
  const place = await placeOf(events.last());
  simulator.faults.add({ status: 500 }, { on: "GetEventsHistory" });
  // An event that has changed gets a new row. The list keeps its place by those that are left.
  const oldest = filmed.at(-1);
  // All events but `oldest` are replaced by new objects with other data. `oldest` stands in the
  // list three times, so three rows stay the same, the last one among them, which is the row being
  // measured.
  house.hub.events = house.hub.events.map((event) =>
    event === oldest ? event : { ...event, AdditionalData: "{}" },
  );
  await lookAway();
  await expect.poll(() => events.count()).toBe(count + 1);
  expect(await placeOf(events.last())).toBeCloseTo(place, -1);
  expect(await page.getByRole("alertdialog").count()).toBe(0);
  // The first load, the one that fails after the pause, and its repetition make 3. The failure is
  // passed over without a message, as the line above checks.
  expect(loads()).toBe(3);

  for (const [address, name] of [
    ["#history", "History"],
    ["#gallery/0", "Videos"],
  ] as const) {
    await goTo(page, address);
    // Leaves out rows without a "Play" button, so the last one is a clip that can be opened.
    const clips = rowsOf(name).filter({ has: page.getByRole("button", { name: "Play" }) });
    await clips.last().scrollIntoViewIfNeeded();
    const clipCount = await clips.count();
    const clipPlace = await placeOf(clips.last());
    // Coming back starts a new load, so its answer must be held before the phone is put away. The
    // clip is then opened from the old list, and the new one arrives while it plays.
    const load = holdAnswer({ page, simulator }, "GetEventsHistory");
    await lookAway();
    await clips.last().getByRole("button", { name: "Play" }).click();
    await page.getByRole("img", { name: "Recorded Video" }).waitFor();
    await load();
    await lookAway();
    await nextPoll({ page, simulator });
    await tap(page, "Back");
    // Each of the two pauses has added one clip, the second while the player was open. Both must
    // be in the list after going back.
    await expect.poll(() => clips.count()).toBe(clipCount + 2);
    await expect.poll(() => placeOf(clips.last())).toBeCloseTo(clipPlace, -1);
  }
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("the info center keeps an opened message open during polls, and remembers which troubles to list", async () => {
  const { page, simulator, errors } = await openApp({ loggedIn: true });
  const { hub } = simulator.house();
  const SentTime = "2026-05-04T08:00:00Z";
  // All members get the offer and the unread terms, so it doesn't matter which of them is logged
  // in.
  for (const { account, offers } of hub.members) {
    account.readTerms = false;
    offers.push({ Id: 5, Title: "More cameras", Body: "Add two cameras at no cost.", SentTime });
  }
  hub.state.CommunicationLink = 2;
  await goTo(page, "#controlerrors");
  // The same text also stands beside the switch that turns this trouble on and off. Rows with an
  // input are left out, so that only the listed trouble is meant.
  const trouble = row(page, "Moved to Cellular backup channel").and(
    page.locator(":not(:has(input))"),
  );
  await trouble.waitFor();
  await tap(page, "More cameras");
  // The year comes from the time the offer was sent and shows only in the opened message. The same
  // check after the poll proves that the message has stayed open.
  await row(page, "More cameras").getByText(/2026/).waitFor();
  await nextPoll({ page, simulator });
  await row(page, "More cameras").getByText(/2026/).waitFor();
  await row(page, "More cameras").getByRole("button", { name: "Close" }).click();
  await row(page, "More cameras").waitFor({ state: "detached" });
  await expect
    .poll(() => simulator.sent("DeletePackageOfferingNotification"))
    .toMatchObject([{ notificationId: "5" }]);

  await page.getByRole("switch", { name: "Moved to Cellular" }).click();
  await trouble.waitFor({ state: "detached" });
  // Copies the whole storage into one string, so the test needs to know only the saved codes and
  // not the key they are kept under. Their order counts.
  const kept = await page.evaluate(() => JSON.stringify({ ...localStorage }));
  const { movedToEthernet, noSIM, noGSM } = codes.panelCommErrorStatus;
  expect(kept).toContain([movedToEthernet, noSIM, noGSM].join(","));

  await row(page, "Updated Legal Policies").getByRole("button", { name: "Read" }).click();
  await page.waitForURL(/#eulaAndPrivacyNotice$/);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

test("a cloud camera's stored video opens at the chosen time, and three quick taps on its arrow go back three hours", async () => {
  const { page, simulator, errors } = await openApp({
    loggedIn: true,
    locked: true,
    phone: {},
    address: "#videos",
  });
  // With `locked` the app waits for the PIN. The account and the camera are added in that time, so
  // the app has them from the start.
  const house = simulator.house();
  const account = { Email: "hub@example.com", Password: "x", UserId: "1", SessionId: "1" };
  house.hub.externalParties.Cameramanager = {
    Account: account,
    ServicePackage: { Id: 1, Name: "Seven days", StorageHours: 168, MaximumNrCameras: 4 },
  };
  const camera = house.add("cloudCamera", "Garden", { CameraId: "7" });
  await enterPin(page);
  await tap(page, "Recorded Video: Garden");
  await tap(page, "OK");
  // The address holds the camera's `PkId`, a date and a time, such as "12/2026-05-04/08:30". The
  // request checked below names the same camera by its `Id` instead, so the two must not be mixed
  // up.
  await page.waitForURL(new RegExp(`#ipCameraManagerCloud/${camera.PkId}/[-\\d]+/\\d\\d:\\d\\d$`));
  await page.getByText("Stored Video", { exact: true }).first().waitFor();
  expect(simulator.sent("ExternalPartyGetRecordings")).toMatchObject([
    { ExternalPartyGetRecordingsDetails: { DeviceId: camera.Id } },
  ]);

  // Found by its icon, because its text is the time it leads to and changes with each tap.
  const earlier = page.getByRole("button").filter({
    has: page.locator("[data-icon='icon-ic_previous_video']"),
  });
  // Returns the hour on the button, from 0 to 11, since its clock has 12 hours.
  const leadsTo = async () => Number.parseInt((await earlier.textContent()) ?? "", 10) % 12;
  const hour = await leadsTo();
  await page.evaluate(() => {
    window.isHasty = true;
  });
  for (let tap = 0; tap < 3; tap++) await earlier.tap();
  // Adding 9 is the same as taking away 3 on a clock of 12 hours, but never gives a negative
  // number: from 1 the way leads to 10.
  await expect.poll(leadsTo).toBe((hour + 9) % 12);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});

// Phone and hub are 24 hours apart in both cases: UTC+14 against -600 minutes, and UTC-10 against
// 840 minutes. Their dates therefore differ at any time of day, whenever the test runs. The first
// column only completes the title.
test.each([
  ["a day ahead of", "Pacific/Kiritimati", -600],
  ["a day behind", "Pacific/Honolulu", 840],
])("the app uses the hub's date if the phone is %s the hub", async (_, timezoneId, offset) => {
  const { page, simulator, errors } = await openApp({
    loggedIn: true,
    locked: true,
    phone: {},
    context: { timezoneId },
    address: "#history",
  });
  const house = simulator.house();
  house.hub.settings.OffsetFromUtcInMinutes = offset;
  house.add("cloudCamera", "Garden", { CameraId: "7" });
  house.open("Front door");
  const startedAt = (name: string, hoursAgo: number) => {
    // Cuts the time down to the minute and leaves out the zone, as in "2026-05-04T08:30:00.000".
    // It is meant on the hub's clock.
    const FromDate = `${hubTime(hoursAgo, offset).slice(0, 16)}:00.000`;
    return { ...house.rule(name), Triggers: [{ TypeId: 2 as const, FromDate, Duration: 0 }] };
  };
  // One rule began an hour ago, the other begins in an hour. On a phone that is a day ahead, the
  // second would seem to have begun 23 hours ago.
  house.hub.rules = [startedAt("Evening light", 1), startedAt("Early flight", -1)];
  await enterPin(page);

  await page.getByRole("link", { name: "FILTERS" }).click();
  await page.getByRole("link", { name: /^Date/ }).click();
  const lastDay = page.locator("#filter_end_date");
  await expect.poll(() => lastDay.inputValue()).toBe(day(0, offset));
  await tap(page, "OK");
  await lastDay.waitFor({ state: "detached" });
  await tap(page, "OK");
  // Turns "2026-05-04" into "05/04/2026", the form in which the history heads its days.
  const today = day(0, offset).replace(/(\d+)-(\d+)-(\d+)/, "$2/$3/$1");
  await page.getByRole("heading", { name: today }).waitFor();
  expect(simulator.sent("GetEventsHistory").at(-1)).toMatchObject({ toDate: day(-1, offset) });

  await goTo(page, "#controlerrors");
  await row(page, "Early flight").waitFor();

  await goTo(page, "#videos");
  await tap(page, "Recorded Video: Garden");
  await tap(page, "OK");
  await page.waitForURL(/#ipCameraManagerCloud\//);
  // The default covers an empty list. `asked` is then undefined, and reading its time below fails
  // the test.
  const [{ ExternalPartyGetRecordingsDetails: asked } = {}] = simulator.sent(
    "ExternalPartyGetRecordings",
  );
  // The stored video must start a few minutes before now. Taking the phone's date for the hub's
  // would shift the result by 1440 minutes, far outside the bounds, which leave some room for the
  // time the test itself takes.
  const minutesAgo = (Date.now() - Date.parse((asked as { RecTime: string }).RecTime)) / 60_000;
  expect(minutesAgo).toBeGreaterThan(4);
  expect(minutesAgo).toBeLessThan(10);
  expect([simulator.complaints, errors]).toEqual([[], []]);
});
