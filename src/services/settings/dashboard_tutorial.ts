import { PubSubService } from "@/base/bus";

let isWanted = false;

/** Whether the settings have asked the home screen for its tutorial. */
export const isSettingsDashboardTutorialShown = () => isWanted;

export function setSettingsDashboardTutorialShown(flag: boolean): void {
  isWanted = flag;
}

PubSubService.subscribe("session:logout", () => setSettingsDashboardTutorialShown(false));
