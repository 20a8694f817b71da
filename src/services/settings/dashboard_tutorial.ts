import { whenSessionEnds } from "@/services/session/lifetime";

let isWanted = false;

/** Whether the settings have asked the home screen for its tutorial. */
export const isSettingsDashboardTutorialShown = () => isWanted;

export function setSettingsDashboardTutorialShown(flag: boolean): void {
  isWanted = flag;
}

whenSessionEnds(() => setSettingsDashboardTutorialShown(false));
