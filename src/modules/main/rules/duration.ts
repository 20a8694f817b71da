import { html } from "lit-html";
import { type Content, field } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";

/** Hours and minutes as they are typed. */
export interface DurationTexts {
  hours: string;
  minutes: string;
}

export const maxMinutes = 24 * 60;

export const writeDuration = (minutes: number): DurationTexts => ({
  hours: String(Math.floor(minutes / 60)),
  minutes: String(minutes % 60),
});

export const toMinutes = ({ hours, minutes }: DurationTexts): number =>
  60 * Number.parseInt(hours, 10) + Number.parseInt(minutes, 10);

/**
 * Shows a message and returns false if something is wrong with the duration. If it has a decimal
 * point, `empty` is called with empty fields.
 */
export function checkDuration(
  duration: DurationTexts,
  empty: (emptied: DurationTexts) => void,
): boolean {
  const total = toMinutes(duration);
  if (!(total >= 0 && total <= maxMinutes)) {
    showMessage(texts.popupDurationSwitch);
    return false;
  }
  if (![duration.hours, duration.minutes].some((text) => /.[,.]/.test(text))) return true;
  showMessage(texts.popupIntegerDuration);
  empty({ hours: "", minutes: "" });
  return false;
}

export function durationFields(
  duration: DurationTexts,
  change: (changed: DurationTexts) => void,
  { disabled = false } = {},
): Content {
  const part = (name: keyof DurationTexts, label: string) =>
    field({
      name,
      label,
      inputMode: "numeric",
      maxLength: 4,
      value: duration[name],
      disabled,
      onInput: (text) => change({ hours: duration.hours, minutes: duration.minutes, [name]: text }),
    });
  return html`<div class="duration" role="group" aria-label=${texts.duration}>
    ${part("hours", texts.hours)} ${part("minutes", texts.min)}
  </div>`;
}
