/*
 * Lets the user pick favorites from three sections and saves the choice only on accept. The
 * switches read and change a single edited list that lives as long as the view, so choices made in
 * one section are kept while another is open. Accepting stores that list and then goes back, while
 * cancelling leaves without storing it, after a question if something has changed.
 */
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import {
  acceptButtons,
  type Content,
  controlRow,
  emptyList,
  icon,
  recordList,
  segments,
  waiting,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { askIn, showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { isWorking } from "@/modules/main/rules/rule_row";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { EditedShortcuts } from "@/services/favorites/edited_shortcuts";
import { shortcuts } from "@/services/favorites/shortcuts";
import { Rule } from "@/services/rules/rule";
import { rules } from "@/services/rules/rules";

const { CameramanagerCamera, NestThermostat, PhotoPir, ProvisionCamera, ZWave } = codes.deviceTypes;
const { ZWaveController, ZWavePowerStrip } = codes.subdeviceTypes;
/**
 * Equals the number of places that the favorites screen fills.
 */
const mostShortcuts = 9;

type Item = Rule | Device;

/** Everything that can be a favorite, by section. */
const sections = {
  smart: { label: texts.shortcutsSmartBtn, list: () => rules.filter((rule) => !rule.isNew()) },
  control: { label: texts.shortcutsControlBtn, list: listControls },
  video: {
    label: texts.shortcutsVideoBtn,
    list: () => devicesManager.getDevicesByTypes([PhotoPir, CameramanagerCamera, ProvisionCamera]),
  },
} satisfies Record<string, { label: string; list(): Item[] }>;

/**
 * Derived from `sections`, as are the tabs in the template, so a section added there appears in
 * both.
 */
type Section = keyof typeof sections;

/** Lists rules, devices and cameras, with switches that make them favorites. */
export default class ShortcutsPicker extends View<ScreenOptions> {
  readonly #edited = new EditedShortcuts(this);
  #section: Section = "smart";

  constructor(options: ScreenOptions) {
    super(options);
    for (const source of [rules, devicesManager]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
  }

  override template(): Markup {
    // Until the favorites have been loaded, saving would overwrite them.
    if (!shortcuts.isKnown()) return waiting();
    // Listed anew at each render, so that a rule or device that has come or gone meanwhile is
    // taken into account.
    const items: Item[] = sections[this.#section].list();
    return html`<div class="stack">
        ${segments({
          label: texts.favorites,
          choices: Object.entries(sections).map(([value, { label }]) => ({ value, label })),
          chosen: this.#section,
          onChoose: (section) => {
            this.#section = section as Section;
            this.render();
          },
        })}
        ${
          items.length
            ? recordList(
                items,
                ({ cid }) => cid,
                (item) => this.#row(item),
                sections[this.#section].label,
              )
            : emptyList({ icon: "favorites", title: texts.shortcutsDetailEmptyList })
        }
      </div>
      ${acceptButtons(getText("globalBtnAccept"), {
        cancel: () => void this.#cancel(),
        accept: () => void this.#accept(),
      })}`;
  }

  #row(item: Item): Content {
    return controlRow({
      ...(item instanceof Rule ? ruleFace(item) : faceOf(item)),
      control: "switch",
      checked: this.#edited.find(item) !== undefined,
      onChange: (isOn) => this.#switch(item, isOn),
    });
  }

  /**
   * Turning off is tested first, so that a favorite can be removed from a full list. With eight
   * chosen one more is added; with nine, the next one brings the message and the list stays as it
   * is.
   */
  #switch(item: Item, isOn: boolean): void {
    const shortcut = this.#edited.find(item);
    if (shortcut && !isOn) this.#edited.remove(shortcut);
    else if (this.#edited.list.length < mostShortcuts) this.#edited.add(item);
    else {
      showMessage({ title: "", message: texts.errors.maxShortcutsSize, button: texts.popupClose });
      // The user has already moved the switch, but the list hasn't changed. The row is drawn again
      // from the list.
      this.render();
    }
  }

  async #accept(): Promise<void> {
    // Taken before the wait, while this screen is still the current one, since the user may have
    // moved on by the time the save ends. If the save throws, `goBack` isn't reached and the
    // screen stays.
    const { goBack } = fromHere();
    await this.#edited.accept();
    goBack();
  }

  async #cancel(): Promise<void> {
    // The question is asked only if there are changes to lose, and any falsy answer keeps the user
    // here.
    const mayLeave = !this.#edited.isChanged || (await askIn("exitConfiguration"));
    if (mayLeave) PubSubService.publish("routeBack");
  }
}

function ruleFace(rule: Rule) {
  // A rule started by the user keeps its tap icon even while its status is pending. A rule without
  // `triggerArmMode` gets one of the other two icons.
  const isTap = rule.get("triggerArmMode")?.TypeId === codes.triggerTypes.UserActionTrigger;
  const ownIcon = rule.checkPendingStatus() ? "icon-ic_refresh" : "icon-ic_smart_rules";
  return {
    picture: icon(isTap ? "icon-ic_tap_action" : ownIcon),
    title: rule.get("name"),
    class: isWorking(rule) ? "" : "is-idle",
  };
}

function faceOf(device: Device) {
  const { icon: picture, name, kind } = deviceFace(device);
  return { picture, title: name, subtitle: kind };
}

/**
 * Lists the devices that can be favorites. Outlets are left out, since their power strip can be
 * one.
 */
function listControls(): Device[] {
  // Power strips are looked for among these same devices, so the outlets can be matched with them
  // by key without another query.
  const devices = devicesManager.getDevicesByTypes([ZWave, NestThermostat]);
  const strips = devices.filter((device) => device.get("subType") === ZWavePowerStrip);
  const stripKeys = strips.map((strip) => strip.get("PkId"));
  return devices.filter((device) => {
    const { Type, subType, enabledForShortcuts, ParentDeviceId } = device.attributes;
    // If a strip has the `PkId` 12, a device whose `ParentDeviceId` is 12 is left out, while the
    // strip itself goes on to the checks below. Children of other devices aren't affected.
    if (ParentDeviceId && stripKeys.includes(ParentDeviceId)) return false;
    // Controllers and devices of an unknown subtype are not offered.
    const isKnown = subType !== ZWaveController && device.getSubTypeName() !== "ZWaveUnknown";
    // A thermostat of the Nest type needs neither check. For the others a missing
    // `enabledForShortcuts` counts as allowed, and only an explicit `false` excludes the device.
    return Type === NestThermostat || (isKnown && enabledForShortcuts !== false);
  });
}
