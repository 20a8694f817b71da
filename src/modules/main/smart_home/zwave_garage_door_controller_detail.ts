import { html } from "lit-html";
import { isEqual } from "underscore";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { icon, iconButton } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { onSwipe } from "@/lib/swipe";
import { editorScratch } from "@/services/devices/edit/editor_scratch";
import {
  garageDoorTroubles,
  type ZwaveGarageDoorController,
} from "@/services/devices/kinds/zwave_garage_door_controller_device";
import { TimeLimit } from "@/services/hub/time_limit";
import { reportAction } from "@/services/phone/analytics";
import { updateAgent } from "@/services/polling/update_agent";
import { ControlScreen, command, commands } from "./control_screen";
import { doorDelay, garageDoor } from "./device_controls";

const { close, closing, open, opening, stopped } = codes.garageDoorControllerStates;
const { preSuspended, suspended } = garageDoorTroubles;

type Text = keyof typeof texts.devicesSection.garageDoorController;

const words: Partial<Record<number, Text>> = {
  [close]: "statusClosed",
  [open]: "statusOpened",
  [closing]: "statusClosing",
  [opening]: "statusOpening",
  [stopped]: "statusStopped",
  [preSuspended]: "statusTryAgain",
  [suspended]: "statusSuspended",
};

const troubles: readonly number[] = [stopped, preSuspended, suspended];
/** In pixels. A tap during which the finger slips must not move a door. */
const shortestSwipe = 100;
const moving: readonly number[] = [closing, opening];
/** Milliseconds without a report, after which a door isn't moving any more. */
const longestMove = 60_000;

/** Opens and closes a garage door, with buttons or by swiping up and down. */
export default class GarageDoorControl extends ControlScreen<number, ZwaveGarageDoorController> {
  override control = () => garageDoor;
  #report: unknown;
  /** The time that the door still has to report anything new. */
  #limit: TimeLimit | undefined;
  /** Whether that time is up. If the door was moving, its last report must have got lost. */
  #isStill = false;

  override onShow(): void {
    this.whenRemoved(() => this.#limit?.stop());
    const swipe = (target: number) => () => {
      // On a screen that can scroll, a swipe does only that.
      if (this.el.scrollHeight <= this.el.clientHeight) this.#move(target);
    };
    onSwipe(this.el, { up: swipe(open), down: swipe(close) }, this.removal, shortestSwipe);
  }

  override content() {
    const status = this.device.getDeviceStatus();
    this.#awaitReport([status, this.device.get("updateTime")]);
    const { garageDoorController } = texts.devicesSection;
    const word = words[status];
    const move = (target: number, label: string) =>
      command(label, {
        isQuiet: status === target,
        disabled: !this.#isReady,
        onTap: () => {
          this.#move(target);
          reportAction("smartHome_toggleGarageDoorController");
        },
      });
    return [
      this.picture({
        state: word ? garageDoorController[word] : "",
        picture: icon(status === close ? "icon-ic_garage_closed" : "icon-ic_garage_opened"),
        unknown: icon("question"),
        isActive: status === close,
        isAlarming: troubles.includes(status),
        isLasting: status === suspended,
        isMoving: moving.includes(status),
        awaited: this.awaited(
          (target) => garageDoorController[target === open ? "statusOpening" : "statusClosing"],
        ),
        note:
          status === suspended
            ? html`${garageDoorController.statusSuspendedInstructionText}
              ${iconButton("info", texts.zwaves.popups.garageDoorControllerSuspended.title, {
                onTap: () => showMessage(texts.zwaves.popups.garageDoorControllerSuspended),
              })}`
            : undefined,
      }),
      commands(move(open, texts.open), move(close, texts.close)),
    ];
  }

  /** Counts the time anew from each report. */
  #awaitReport(report: unknown[]): void {
    if (isEqual(report, this.#report)) return;
    this.#report = report;
    this.#isStill = false;
    this.#limit?.stop();
    this.#limit = new TimeLimit(longestMove, () => {
      this.#isStill = true;
      this.render();
    });
  }

  /** Whether the door takes commands. One that moved before a pause may have come to rest. */
  get #isReady(): boolean {
    const status = this.device.getDeviceStatus();
    const mayMove = moving.includes(status) && !this.#isStill;
    return status !== suspended && (!mayMove || updateAgent.isBehind());
  }

  #move(target: number): void {
    const { device } = this;
    if (!this.#isReady) return;
    if (device.isSameAsCurrentStateClass(target === open)) return;
    const since = Date.now() - (editorScratch.get("GDCCommandTimeStamp") ?? 0);
    if (since > 0 && since <= doorDelay() * 1000) {
      PubSubService.publish("openToast", texts.garageDoorControllerTimeOutBusy);
    } else void this.wish.ask(target);
  }
}
