/*
 * Edits a draft of what a bulb does: on or off, colour, brightness and an optional duration.
 * Colour and brightness are chosen on another screen, so the draft is left in the rule's step note
 * before the address changes, and start picks it up from there. The note also carries the choice
 * from before the editing. Accepting checks the duration, and a bulb that goes on without a colour
 * is announced as white before the screen closes.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { levelText } from "@/common/level_slider";
import { coldWhite, swatch } from "@/common/swatch";
import { controlRow, list, listRow } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import type { Holder } from "@/services/rules/kinds/kind";
import { bulbAction } from "@/services/rules/kinds/led_bulbs";
import { isOnByDefault } from "./defaults";
import { DetailScreen } from "./detail_screen";
import { durationFields, maxMinutes, toMinutes, writeDuration } from "./duration";
import { either } from "./either";
import { type BulbDraft, notedStay, stepNotes } from "./step_notes";

const fullLevel = 99;
const usualMinutes = 10;
/**
 * How long the screen stays open after the toast that says the colour will be white, in
 * milliseconds.
 */
const noticeTime = 1000;

/** Returns the duration in minutes. An empty field counts as 0. */
const minutesOf = ({ hours, minutes }: BulbDraft) =>
  toMinutes({ hours: hours || "0", minutes: minutes || "0" }) || 0;

const kind: Holder<BulbDraft> = {
  // A bulb that goes off is stored as level 0 with five zeros for the colour. A timed one gets at
  // least 1 minute, so 0 hours and 0 minutes are sent as 1.
  make: (device, draft) =>
    draft.isOn
      ? bulbAction.make(device, {
          color: draft.color ?? coldWhite,
          level: draft.level,
          ...(draft.isTimed && { minutes: Math.max(minutesOf(draft), 1) }),
        })
      : bulbAction.make(device, { color: [0, 0, 0, 0, 0], level: 0 }),
  // Reverses make. A stored "off" has level 0, which becomes isOn false, no colour and level 99,
  // so that the bulb has a usable brightness if the user turns it on.
  read: (action) => {
    const { color, level, minutes } = bulbAction.read(action);
    return {
      isOn: level > 0,
      color: color.some(Boolean) ? color : undefined,
      level: level || fullLevel,
      isTimed: minutes !== undefined,
      ...writeDuration(minutes ?? 0),
    };
  },
};

/** Lets the user choose whether a bulb goes on or off, in which colour, and for how long. */
export default class BulbAction extends DetailScreen<BulbDraft> {
  override kind = () => kind;
  #isDone = false;
  /**
   * The noted value comes first, because after a visit to the picker the present choice is the
   * edited draft and no longer what there was before.
   */
  readonly #before = this.#findNote()?.before ?? this.choice;

  override onShow(): void {
    super.onShow();
    notedStay.heldBy(this);
  }

  /**
   * A note about another device is ignored, so one bulb's draft can't end up in the action of
   * another.
   */
  #findNote() {
    const noted = stepNotes.get(this.rule)?.bulb;
    return noted?.deviceId === this.device.id ? noted : undefined;
  }

  protected override before(): BulbDraft {
    return this.#before;
  }

  override start(earlier: BulbDraft | undefined): BulbDraft {
    return (
      this.#findNote()?.draft ??
      earlier ?? {
        isOn: isOnByDefault("SmartRulesTriggerLedBulb"),
        color: undefined,
        level: fullLevel,
        isTimed: false,
        ...writeDuration(0),
      }
    );
  }

  override controls(draft: BulbDraft) {
    return html`${either({
      label: texts.rules.newEventTypes["z-LEDBulb"],
      left: { label: texts.ruleOff, icon: "icon-ic_off" },
      right: { label: texts.ruleOn, icon: "icon-ic_on" },
      isRight: draft.isOn,
      onChoose: (isOn) => this.#change({ isOn, level: this.choice.level || fullLevel }),
    })}
    ${draft.isOn ? this.#details(draft) : nothing}`;
  }

  #details(draft: BulbDraft) {
    const pick = () => this.#openPicker();
    return html`${list([
      listRow({ title: texts.color, signs: swatch(draft.color), chevron: true, onTap: pick }),
      listRow({
        title: texts.brightness,
        value: levelText(draft.level),
        chevron: true,
        onTap: pick,
      }),
      controlRow({
        title: texts.turnOnFor,
        control: "switch",
        checked: draft.isTimed,
        onChange: (isTimed) =>
          this.#change({ isTimed, ...writeDuration(isTimed ? usualMinutes : 0) }),
      }),
    ])}
    ${durationFields(draft, (duration) => this.#change(duration), { disabled: !draft.isTimed })}`;
  }

  /**
   * Merges into the present choice, so callers pass just the fields that differ.
   */
  #change(changes: Partial<BulbDraft>): void {
    this.choose({ ...this.choice, ...changes });
  }

  #openPicker(): void {
    const { choice: draft, device, rule } = this;
    // The note has to be there before the address changes, since the draft is handed over through
    // it.
    stepNotes.set(rule, { bulb: { deviceId: device.id, draft, before: this.#before } });
    location.hash += `/${device.get("Id")}`;
  }

  /**
   * Empty fields count as 0. A timed draft of 0 minutes passes, as make raises it to 1. If the
   * result is NaN, both comparisons fail and the message appears. The duration of an untimed draft
   * doesn't matter.
   */
  override check(draft: BulbDraft): boolean {
    const minutes = toMinutes({ hours: draft.hours || "0", minutes: draft.minutes || "0" });
    const isValid = !draft.isTimed || (minutes >= 0 && minutes <= maxMinutes);
    if (!isValid) showMessage(texts.popupDurationRGBWLedBulb);
    return isValid;
  }

  override accept(): void {
    const { choice } = this;
    if (this.#isDone || !this.check(choice)) return;
    if (!choice.isOn || choice.color) {
      super.accept();
      return;
    }
    // Set before the wait, so that a second tap while the message is shown doesn't accept the
    // action twice.
    this.#isDone = true;
    PubSubService.publish("openToast", texts.rules.newRule.defaultColor.message);
    this.after(noticeTime, () => super.accept());
  }
}
