import type { AnyView } from "@/base/view";

/** What the manager does when a popup's view raises an event: in this order. */
export interface PopupAnswer {
  /** What the callback gets, made of the event's argument. */
  // biome-ignore lint/suspicious/noExplicitAny: each event has its own
  data?(argument: any): unknown;
  /** An event of the manager. */
  raises?: string;
  /** "forced" also closes popups that other closes leave open. */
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
