/*
 * Feeds messages about other hubs to askToSwitch and reads from the page which questions the user
 * gets, and in what order. `tell` builds a message and hands it over, `top` finds the popup in
 * front, and `readAll` closes the popups one by one to list their texts. The popup manager, the
 * open questions and the message clock are shared by the tests, so whatever a test leaves open or
 * put off has to be closed before the next one begins.
 */
import { afterEach, expect, test, vi } from "vitest";
import { openPage } from "@/app";
import { codes } from "@/codes";
import { popups } from "@/popups";
import { navigationState } from "@/services/navigation/navigation_state";
import { popupManager } from "@/services/popups/popup_manager";
import { askToSwitch } from "./hub_question";

const { BurglaryAlarm, FireAlarm, LowBattery, NotificationAlarmEvent } = codes.historyEvents;
/**
 * NotificationAlarmEvent ranks as an ordinary message, in spite of its name: with arrival time 1
 * it doesn't displace a low battery message with time 2, as a fire alarm does.
 */
const bodies: Record<number, string> = {
  [BurglaryAlarm]: "Intrusion",
  [FireAlarm]: "Smoke",
  [LowBattery]: "Low battery",
  [NotificationAlarmEvent]: "Wake up",
};

openPage();
popupManager.start(popups);
vi.spyOn(console, "log").mockReturnValue();

interface Message {
  event: number;
  /** When it arrived. By default the messages are handled in the order of their arrival. */
  at?: number;
  hub?: string;
  wasTapped?: boolean;
}

let now = 0;
/**
 * The counter moves only if `at` is omitted, so the first such message gets 1. An explicit 0 is
 * thus older than any counted time.
 */
function tell({ event, at = ++now, hub = "Cottage", wasTapped = false }: Message): void {
  const how = { foreground: !wasTapped, wasTapped, arrivedAt: at };
  askToSwitch({ ...how, panelId: hub, eventCode: `${event}`, body: bodies[event] }, hub, () => {});
}

const top = () => document.querySelector(".popups-container > :first-child");
/**
 * From "'Smoke'. Would you like" this takes Smoke. It gives undefined if no popup is open or the
 * one in front isn't such a question.
 */
const shown = () => top()?.textContent?.match(/'(.*)'\. Would/)?.[1];
const close = () => top()?.querySelector<HTMLElement>(".js-cancel")?.click();

/** Closes the questions one after the other, and returns what they told. */
async function readAll() {
  const read: (string | undefined)[] = [];
  while (top()) {
    read.push(shown());
    close();
  }
  await Promise.resolve();
  return read;
}

afterEach(async () => {
  // Popups that were put off aren't in the container, so readAll would miss them, and their
  // questions would still rank against the next test's messages.
  popupManager.bringBack();
  await readAll();
});

test.each<[title: string, messages: Message[], told: string[]]>([
  [
    "of another hub's push messages, only the newest is shown",
    [{ event: LowBattery }, { event: NotificationAlarmEvent }],
    ["Wake up"],
  ],
  [
    "of another hub's push messages, the newest is shown, even if an older one is processed later",
    [
      { event: LowBattery, at: 2 },
      { event: NotificationAlarmEvent, at: 1 },
    ],
    ["Low battery"],
  ],
  [
    "another hub's alarm isn't replaced by a newer push message from that hub",
    [{ event: FireAlarm }, { event: LowBattery }],
    ["Smoke"],
  ],
  [
    "another hub's alarm replaces an older push message from that hub",
    [{ event: LowBattery }, { event: FireAlarm }],
    ["Smoke"],
  ],
  [
    "another hub's alarm replaces a newer push message from that hub if the alarm is processed last",
    [
      { event: LowBattery, at: 2 },
      { event: FireAlarm, at: 1 },
    ],
    ["Smoke"],
  ],
  [
    "another hub's second alarm replaces the first",
    [{ event: FireAlarm }, { event: BurglaryAlarm }],
    ["Intrusion"],
  ],
  [
    "push messages from two other hubs are shown one after the other, one for each hub",
    [{ event: LowBattery }, { event: FireAlarm, hub: "Cabin" }, { event: NotificationAlarmEvent }],
    ["Smoke", "Wake up"],
  ],
])("%s", async (_title, messages, told) => {
  for (const message of messages) tell(message);
  expect(await readAll()).toEqual(told);
});

test("once another hub's alarm is closed, even an older push message from that hub is shown", async () => {
  tell({ event: FireAlarm });
  await readAll();
  // Closing the popup also removed the stored question, so nothing is left to outrank time 0.
  tell({ event: LowBattery, at: 0 });
  expect(shown()).toBe("Low battery");
});

test("another hub's alarm is shown at once, even if questions about other push messages are open", () => {
  tell({ event: LowBattery, hub: "Cabin" });
  tell({ event: FireAlarm });
  tell({ event: NotificationAlarmEvent, hub: "Flat" });
  expect(shown()).toBe("Smoke");
  tell({ event: BurglaryAlarm });
  expect(shown()).toBe("Intrusion");
});

test('after "OK" to go to another hub, the question about unsaved work comes before a third hub\'s push message', () => {
  navigationState.blockNavigation({ key: "form" });
  tell({ event: LowBattery, hub: "Cabin" });
  tell({ event: FireAlarm });
  top()?.querySelector<HTMLElement>(".js-accept")?.click();
  expect(top()?.textContent).toContain("Your changes have not been saved");
  navigationState.removeNavigationBlock("form");
  expect(shown()).toBe("Low battery");
});

test("during an alarm of the current hub, other hubs' push messages wait, but their alarms don't", async () => {
  popupManager.putOff();
  tell({ event: LowBattery, hub: "Cabin" });
  tell({ event: NotificationAlarmEvent });
  expect(top()).toBeNull();
  tell({ event: FireAlarm });
  expect(shown()).toBe("Smoke");
  // The user taps "View" in the popup of the first alarm.
  popupManager.putOff();
  expect(await readAll()).toEqual(["Smoke"]);
  tell({ event: LowBattery });
  expect(top()).toBeNull();
  popupManager.bringBack();
  // One is Cabin's, the other Cottage's latest. "Wake up" is missing because Cottage's fire alarm
  // took its place.
  expect(await readAll()).toEqual(["Low battery", "Low battery"]);
});

// "Wake up" has time 2 and the tapped "Low battery" time 1, so "Wake up" wins both ways. If the
// tap comes last, it reopens the waiting question with its newer text. If it comes first, its
// question is on show and passes the user's wish on to the newer message.
test.each<[string, Partial<Message>, Partial<Message>]>([
  ["before", { at: 2 }, { at: 1, wasTapped: true }],
  ["after", { at: 1, wasTapped: true }, { at: 2 }],
])(
  "during an alarm, the question about another hub opens if the user has tapped a message, even if a newer one was handled %s it",
  async (_when, ...messages) => {
    popupManager.putOff();
    popupManager.endQuiet();
    for (const message of messages) {
      tell({ event: message.wasTapped ? LowBattery : NotificationAlarmEvent, ...message });
    }
    expect(await readAll()).toEqual(["Wake up"]);
    tell({ event: LowBattery });
    expect(top()).toBeNull();
  },
);
