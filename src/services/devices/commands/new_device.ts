import { Model } from "@/base/model";
import { forHub } from "@/services/session/lifetime";
import type { AddDeviceBody } from "@/wire/devices";
import type { Id } from "@/wire/reply";

/** What a hub or repeater is to learn, and how it is set up at first. */
export interface NewDevice
  extends Omit<AddDeviceBody, "userName" | "password" | "panelId" | "isChime" | "accessCode"> {
  chime: boolean;
  /** Opens a new tag or key fob for its owner. */
  ownerCode?: string | null;
}

/** What the screens on the way to a new device chose so far. */
export interface NewDeviceChoices {
  /** By name, as the add screen calls its kinds. */
  deviceType: string;
  /** The hub or repeater that is to learn it. */
  PanelId: Id;
  /** 0: nobody's. */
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
