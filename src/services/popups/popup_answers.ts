import type { AnyView } from "@/base/view";

/**
 * What the popup manager does when a popup's view triggers an event, in the order of these fields.
 */
export interface PopupAnswer {
  /** Makes the callback's argument from the event's argument. */
  // biome-ignore lint/suspicious/noExplicitAny: each event has its own
  data?(argument: any): unknown;
  /** An event that the popup manager triggers. */
  raises?: string;
  /** "forced" closes the popup even if it has `preventClose`, "asked" doesn't. */
  closes?: "forced" | "asked";
  calls?: "acceptCb" | "cancelCb";
}

interface DeviceView extends AnyView {
  getDeviceName(): string;
  getOutdoorEnabled(): boolean;
  getButtonType(): string;
  getOldDeviceName(): string;
}

const argument = (given: unknown) => given;

export const popupAnswers: Readonly<Record<string, PopupAnswer>> = {
  "popup:accept": { closes: "forced", calls: "acceptCb" },
  "popup:cancel": { closes: "forced", calls: "cancelCb" },
  "popup:acceptWithInput": { data: argument, calls: "acceptCb" },
  "popup:checkboxChange": { data: argument, calls: "cancelCb" },
  "popup:messageWithLink": { closes: "asked", calls: "cancelCb" },
  "popup:acceptDeviceAddSuccess": {
    data: (view: DeviceView) => ({
      deviceName: view.getDeviceName(),
      isOutdoor: view.getOutdoorEnabled(),
      buttonClicked: view.getButtonType(),
      oldDeviceName: view.getOldDeviceName(),
    }),
    closes: "asked",
    calls: "acceptCb",
  },
  "popup:acceptChangeQB7AccessCode": { data: argument, closes: "asked", calls: "acceptCb" },
  "popup:checkSignalDone": { data: argument, closes: "asked", calls: "acceptCb" },
  "popup:checkSignalCancel": { data: argument, closes: "asked", calls: "cancelCb" },
  "popup:closeHelper": { raises: "dashboardTutorialClosed" },
  "popup:unsetDashboardTutorialShown": { raises: "unsetDashboardTutorialShown" },
};
