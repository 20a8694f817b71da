/*
 * Draws a grid of round buttons for the favorites whose rule or device can be found, and fills it
 * up to nine places. A change in the favorites, devices, hub state, rules or service plan
 * schedules a new render, and each button then works out its colour, word and busy state from the
 * current models. A tap is handed to `useShortcut`, so the button itself keeps no state about it.
 */
import { html, nothing } from "lit-html";
import { repeat } from "lit-html/directives/repeat.js";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { HeaderButton } from "@/common/header_button";
import { type Content, classes, fitted, icon, spinner, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { isConnected, isUpToDate } from "@/modules/main/smart_home/device_state";
import { getDeviceState, getDeviceTone } from "@/modules/main/smart_home/kinds";
import { devicesManager } from "@/services/devices/devices_manager";
import { findDevice, findRule } from "@/services/favorites/shortcut";
import { shortcuts } from "@/services/favorites/shortcuts";
import { hubState } from "@/services/hub/panel_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { rules } from "@/services/rules/rules";
import type { ShortcutRecord } from "@/wire/storage";
import { shortcutIcon } from "./shortcut_icon";
import { useShortcut } from "./use_shortcut";

const places = 9;

/** Shows the user's favorites as round buttons, which take one tap to use. */
export default class Favorites extends View<ScreenOptions> {
  readonly #button = new HeaderButton(this);

  constructor(options: ScreenOptions) {
    super(options);
    for (const source of [shortcuts, devicesManager, hubState, rules, panelServicePackage]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
  }

  override template(): Markup {
    // Until the devices have been loaded, their favorites would look like free places.
    if (!shortcuts.isKnown() || !devicesManager.isKnown()) return waiting();
    // Leaves out favorites whose rule or device can't be found, so a stored favorite may take no
    // place here.
    const shown = shortcuts.getAll().filter((each) => findRule(each) ?? findDevice(each));
    // With four favorites shown this gives five places, 0 to 4: the first becomes the link that
    // adds a favorite, the others are mere decoration. With nine or more shown there is none, and
    // so no such link.
    const free = Array.from({ length: Math.max(0, places - shown.length) }, (_, index) => index);
    // The key ties each list item to its favorite, so that an item moves along with it when the
    // order changes.
    return html`<ul class="favorites" role="list" aria-label=${texts.favorites}>
      ${repeat(shown, ({ shortcutId }) => shortcutId, cell)}
      ${free.map((index) => (index === 0 ? addCell() : freeCell()))}
    </ul>`;
  }

  override onRender(): void {
    // Counts the stored favorites, not those shown, so the edit button stays even if every one of
    // them has lost its device.
    if (shortcuts.getAll().length === 0) this.#button.hide();
    else this.#button.show({ text: texts.headerEdit }, () => goTo("#shortcuts"));
  }
}

function goTo(address: string): void {
  location.hash = address;
}

function cell(shortcut: ShortcutRecord, index: number): Content {
  const isIdle = isDisabled(shortcut);
  const isUnderWay = Boolean(findRule(shortcut)?.get("runRequests"));
  const { looks, word } = stateOf(shortcut);
  // `currentTarget` is the button even when the tap lands on the icon inside it. A disabled
  // favorite gives no ripple, but its tap still reaches `useShortcut`.
  const use = ({ currentTarget }: Event) => {
    if (!isIdle) showRipple(currentTarget as HTMLElement);
    useShortcut(shortcut);
  };
  return html`<li class=${classes("favorite", { "is-idle": isIdle })}>
    <button
      type="button"
      class=${classes("favorite-disc", looks)}
      aria-labelledby="favorite-${index}"
      aria-description=${word ?? nothing}
      aria-busy=${isUnderWay ? "true" : nothing}
      @click=${use}
    >${isUnderWay ? spinner() : shortcutIcon(shortcut)}</button>
    <span class="favorite-name" id="favorite-${index}">${fitted(shortcut.shortcutName)}</span>
  </li>`;
}

/** Returns the colours and the word for what a device reports. Cameras and rules have none. */
function stateOf(shortcut: ShortcutRecord): { looks: Record<string, boolean>; word?: string } {
  const device = findDevice(shortcut);
  // A rule has no device and so stops here. A camera stops before the connection is looked at, and
  // keeps the normal colour when offline.
  if (!device || shortcut.shortcutType === codes.shortcutTypes.Camera) return { looks: {} };
  const tone = getDeviceTone(device);
  // An alarm is shown even if the device is offline: broken glass stays broken.
  if (!isUpToDate(device) && tone !== "alarm") {
    // A device that is connected but not up to date turns grey without a word, so that its old
    // state isn't read out as the present one.
    return isConnected(device)
      ? { looks: { "is-off": true } }
      : { looks: { "is-lost": true }, word: texts.connectionLost };
  }
  // A missing tone is grey, and "warning" and "alarm" have classes of their own. Any other tone
  // sets none of the three, which leaves the normal colour.
  const looks = { "is-off": !tone, "is-open": tone === "warning", "is-alarming": tone === "alarm" };
  return { looks, word: getDeviceState(device)?.text };
}

function addCell(): Content {
  return html`<li class="favorite">
    <a class="favorite-disc is-free" href="#shortcuts/detail">
      <span class="visually-hidden">${texts.shorcutsButtonAddNew}</span>${icon("add")}
    </a>
  </li>`;
}

/**
 * Hidden from screen readers and without a link, so that they meet only the one place that can be
 * used.
 */
function freeCell(): Content {
  return html`<li class="favorite is-still" aria-hidden="true">
    <span class="favorite-disc is-free">${icon("add")}</span>
  </li>`;
}

/**
 * Whether the favorite can't be used: a rule that is switched off, or a camera that the service
 * plan doesn't include.
 */
function isDisabled(shortcut: ShortcutRecord): boolean {
  const rule = findRule(shortcut);
  // A rule is decided by its status alone, and the plan isn't asked.
  if (rule) return rule.get("Status") === codes.ruleStatus.disabled;
  if (shortcut.shortcutType !== codes.shortcutTypes.Camera) return false;
  // The plan has separate actions for the two sorts of camera, so the device's type decides which
  // one is asked about.
  const isHubCamera = findDevice(shortcut)?.get("Type") === codes.deviceTypes.PhotoPir;
  const action = isHubCamera ? "ComfortVideo" : "ControlHdCameraDevices";
  return Boolean(panelServicePackage.isActionRestricted(action));
}

/**
 * Animates the `::after` layer, so the icon itself neither grows nor fades. Nothing needs
 * resetting, since the layer returns to its own style when the animation ends.
 */
function showRipple(disc: HTMLElement): void {
  disc.animate(
    { opacity: [0.6, 0], transform: ["scale(1)", "scale(2)"] },
    { duration: 600, easing: "ease-out", pseudoElement: "::after" },
  );
}
