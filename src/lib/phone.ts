import { getDevice } from "@/platform/device";
import { getSetting } from "./app_properties";

/** Whether the phone's screen has a notch. */
export function isPhoneWithEdges(): boolean {
  const model = getDevice()?.model;
  return model !== undefined && (getSetting("isPhoneWithScreenNotch") ?? []).includes(model);
}

/** A query parameter of the address that the page was opened with. */
export function getParameterByName(name: string): string | undefined {
  return new URLSearchParams(window.location.search).get(name) ?? undefined;
}
