import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { button, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import { navigationState } from "@/services/navigation/navigation_state";
import { listTransmitterKinds } from "./transmitter_kinds";
import { forgetChoicesIfLeft, guardChoices } from "./way_to_device";

const { securityDevice } = codes.universalTransmitterDeviceType;

/** The form for what is wired to a new universal transmitter, and how. */
export default class CreateUniversalTransmitter extends View<ScreenOptions> {
  #isAccepted = false;

  constructor(options: ScreenOptions) {
    super(options);
    // The type is set already if the user comes back from the list of types. From then on there are
    // choices that could be lost.
    if (newDeviceChoices.has("utDeviceType")) guardChoices(this);
    else newDeviceChoices.set({ deviceType: "UniversalTransmitter", utDeviceType: securityDevice });
    this.listenTo(newDeviceChoices, "change", this.renderSoon);
  }

  override onRemove(): void {
    if (!this.#isAccepted) forgetChoicesIfLeft();
  }

  override template(): Markup {
    const {
      utDeviceType,
      isNormallyOpen = true,
      isPulseDevice = false,
    } = newDeviceChoices.attributes;
    const { deviceType, wireStateOpen, wireStateClose, notifyOnReset } = texts.devicesSection;
    return html`${settingRows([
      {
        label: deviceType,
        value: listTransmitterKinds().find(({ value }) => value === utDeviceType)?.label,
        href: "#controls/add/universalTransmitter/type",
      },
      {
        label: isNormallyOpen ? wireStateOpen : wireStateClose,
        flag: { isOn: isNormallyOpen, onChange: (isOn) => this.#change({ isNormallyOpen: isOn }) },
      },
      {
        label: notifyOnReset,
        isShown: utDeviceType === securityDevice,
        flag: { isOn: isPulseDevice, onChange: (isOn) => this.#change({ isPulseDevice: isOn }) },
      },
    ])}
      <div class="btn-container-bottom">
        ${button(getText("globalBtnCancel"), { kind: "secondary", onTap: () => this.#cancel() })}
        ${button(getText("globalBtnAccept"), { onTap: () => this.#accept() })}
      </div>`;
  }

  #change(choice: { isNormallyOpen: boolean } | { isPulseDevice: boolean }): void {
    newDeviceChoices.set(choice);
    guardChoices(this);
  }

  #cancel(): void {
    this.stopListening(newDeviceChoices);
    newDeviceChoices.clear();
    navigationState.removeNavigationBlock(this.cid);
    PubSubService.publish("routeBack");
  }

  #accept(): void {
    const {
      utDeviceType,
      isNormallyOpen = true,
      isPulseDevice = false,
    } = newDeviceChoices.attributes;
    this.stopListening(newDeviceChoices);
    newDeviceChoices.set({
      utSettingsAccepted: true,
      isNormallyOpen,
      // Until here `isPulseDevice` held the state of the switch "Notify on triggered device reset".
      // The hub expects the opposite: a pulse device is one without this notification.
      isPulseDevice: !isPulseDevice,
      ...(utDeviceType === securityDevice && { deviceType: "UniversalTransmitterSecurity" }),
    });
    this.#isAccepted = true;
    navigationState.removeNavigationBlock(this.cid);
    location.hash = "#controls/add";
  }
}
