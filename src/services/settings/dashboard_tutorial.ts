import { whenSessionEnds } from "@/services/session/lifetime";

let isWanted = false;

/** Whether the user has asked for the home screen's tutorial in the settings. */
export const isSettingsDashboardTutorialShown = () => isWanted;

export function setSettingsDashboardTutorialShown(flag: boolean): void {
  isWanted = flag;
}

whenSessionEnds(() => setSettingsDashboardTutorialShown(false));
