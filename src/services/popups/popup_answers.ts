import type { AnyView } from "@/base/view";

/** What the manager does when a popup's view raises an event: in this order. */
export interface PopupAnswer {
  /** What the callback gets, made of the event's argument. */
  // biome-ignore lint/suspicious/noExplicitAny: each event has its own
  data?(argument: any): unknown;
  /** Without data nothing happens. */
  needsData?: boolean;
  /** An event of the manager, with the popup's name. */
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
  "popup:accept": { raises: "popup:accept", closes: "forced", calls: "acceptCb" },
  "popup:cancel": { closes: "forced", calls: "cancelCb" },
  "popup:acceptWithInput": {
    data: argument,
    raises: "popup:acceptWithInput",
    calls: "acceptCb",
  },
  "popup:checkboxChange": { data: argument, raises: "popup:checkboxChange", calls: "cancelCb" },
  "popup:messageWithLink": {
    raises: "popup:messageWithLink",
    closes: "asked",
    calls: "cancelCb",
  },
  "popup:acceptDeviceAddSuccess": {
    data: (view: DeviceView) => ({
      deviceName: view.getDeviceName(),
      isOutdoor: view.getOutdoorEnabled(),
      buttonClicked: view.getButtonType(),
      oldDeviceName: view.getOldDeviceName(),
    }),
    raises: "popup:accept",
    closes: "asked",
    calls: "acceptCb",
  },
  "popup:acceptChangeQB7AccessCode": {
    data: (view: AnyView & { getCode(): string }) => view.getCode(),
    needsData: true,
    raises: "popup:accept",
    closes: "asked",
    calls: "acceptCb",
  },
  "popup:checkSignalDone": {
    data: argument,
    raises: "popup:checkSignalDone",
    closes: "asked",
    calls: "acceptCb",
  },
  "popup:checkSignalCancel": {
    data: argument,
    raises: "popup:checkSignalCancel",
    closes: "asked",
    calls: "cancelCb",
  },
  "popup:addDeviceCancel": { raises: "popup:addDeviceCancel", closes: "asked", calls: "cancelCb" },
  "popup:addZwaveDeviceCancel": {
    raises: "popup:addZwaveDeviceCancel",
    closes: "asked",
    calls: "cancelCb",
  },
  "popup:ReplaceZwave": { data: argument, calls: "acceptCb" },
  "popup:closeHelper": { raises: "dashboardTutorialClosed" },
  "popup:unsetDashboardTutorialShown": { raises: "unsetDashboardTutorialShown" },
};
