import { html, nothing } from "lit-html";
import type { Markup } from "@/base/view";
import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import { emptyList, icon, listRow, recordList } from "@/common/templates";
import { getText } from "@/i18n/manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { getDevice } from "@/services/rules/rule_parts";
import { RuleStep, type StepOptions } from "./rule_step";

interface PickerOptions extends StepOptions {
  /** The code of the trigger or action that the device is for. */
  type: string;
}

const { deviceTypes, subdeviceTypes } = codes;

/** Lets the user choose the device for a trigger or an action. */
export abstract class DevicePicker extends RuleStep<PickerOptions> {
  readonly type: string;

  constructor(options: PickerOptions) {
    super(options);
    this.type = options.type;
    this.listenTo(devicesManager, "change", this.renderSoon);
  }

  abstract devices(): Device[];
  abstract choose(device: Device): void;

  override template(): Markup {
    const devices = this.devices();
    if (!devices.length) {
      return html`${emptyList({ icon: "devices", title: getText("rulesNoDevices") })}`;
    }
    const current = getDevice(this.rule.get("triggerDevice"));
    return recordList(
      devices,
      ({ id }) => id,
      (device) => {
        const isOffline = isLost(device);
        return listRow({
          key: device.id,
          picture: deviceFace(device).icon,
          title: getFullName(device),
          current: device === current,
          disabled: isOffline,
          signs: isOffline
            ? icon("icon-ic_lost_connection", getText("connectionLost"), "red_icon")
            : nothing,
          onTap: () => this.choose(device),
        });
      },
    );
  }
}

const getRoot = (device: Device) => devicesManager.getDeviceByPkId(device.get("ParentDeviceId"));

/**
 * Whether a Z-Wave device can't be reached. For an endpoint, this depends on its root device. Other
 * devices can always be chosen.
 */
function isLost(device: Device): boolean {
  if (device.get("Type") !== deviceTypes.ZWave) return false;
  return Boolean(
    (device.isMultiChannelEndpoint() ? getRoot(device) : device)?.hasSupervisionFault(),
  );
}

/**
 * Returns the device's name. If there are several modules, the module's name comes before that of
 * an input or output, since these are called the same in each module.
 */
function getFullName(device: Device): string {
  const { Name, subType } = device.attributes;
  const isOfModule =
    subType === subdeviceTypes.ZWaveMIMOInput || subType === subdeviceTypes.ZWaveMIMOOutput;
  const module = isOfModule ? getRoot(device) : undefined;
  const isOneOfMany = devicesManager.where({ subType: subdeviceTypes.ZWaveMIMO }).length > 1;
  return [isOneOfMany && module?.get("Name"), Name].filter(Boolean).join(" - ");
}
