import { Model } from "@/base/model";
import { forHub } from "@/services/session/lifetime";
import type { AddDeviceBody } from "@/wire/devices";
import type { Id } from "@/wire/reply";

/** A device that a hub or repeater is to add, with its first settings. */
export interface NewDevice
  extends Omit<AddDeviceBody, "userName" | "password" | "panelId" | "isChime" | "accessCode"> {
  chime: boolean;
  /** The access code of a new tag or key fob. */
  ownerCode?: string | null;
}

/** What the user has chosen so far on the screens for adding a device. */
export interface NewDeviceChoices {
  /** The name of the kind, such as "ProvisionCamera". */
  deviceType: string;
  /** The hub or repeater that is to add the device. */
  PanelId: Id;
  /** 0 if the device belongs to nobody. */
  ownerUserId: number;
  ownerCode: string;
  /** What is wired to a universal transmitter. */
  utDeviceType: number;
  utSettingsAccepted: true;
  isNormallyOpen: boolean;
  isPulseDevice: boolean;
  hdCameraId: string;
}

export const newDeviceChoices = forHub(new Model<Partial<NewDeviceChoices>>());
