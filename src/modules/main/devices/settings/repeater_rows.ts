import { codes } from "@/codes";
import { getText, texts } from "@/i18n/manager";
import { receptionSign } from "@/modules/main/devices/list/signs";
import type { Device } from "@/services/devices/device";
import type { PlainRow } from "./device_page";

const { Ethernet, GSM } = codes.mainChannel;

/**
 * Whether the repeater prefers the network cable. This is the factory setting, so it is assumed
 * until the repeater has reported its settings.
 */
const prefersCable = (repeater: Device) =>
  (repeater.get("panelSettings")?.PrimaryLink ?? Ethernet) === Ethernet;

const rank = (isPrimary: boolean) =>
  isPrimary ? texts.devicesSection.primaryChannel : texts.backupChannel;

/** Whether the connection to the repeater is lost. Its last report is out of date then. */
const isLost = (repeater: Device) => repeater.hasSupervisionFault();

export const ethernetChannel: PlainRow = ({ device }) => {
  const { ethernetStatusOn, ethernetStatusOff } = texts.devicesSection.extenderSettings;
  const link = isLost(device) ? undefined : device.get("panelState")?.CommunicationLink;
  return {
    label: texts.devicesSection.ethernetChannel,
    note: rank(prefersCable(device)),
    value: link && (link === GSM ? ethernetStatusOff : ethernetStatusOn),
  };
};

export const mobileChannel: PlainRow = ({ device }) => {
  const { IsSimCardReady, ReceptionLevel = 0 } = device.get("panelState") ?? {};
  if (IsSimCardReady !== true) return undefined;
  return {
    label: getText(["apn", "sim"]),
    note: rank(!prefersCable(device)),
    ...(!isLost(device) && {
      picture: receptionSign(ReceptionLevel),
      value: `${20 * Math.max(ReceptionLevel, 0)}%`,
    }),
  };
};
