const checks: (() => boolean)[] = [];

/** Disables the phone's back key while `isUnderWay` returns true. */
export function mustStayWhile(isUnderWay: () => boolean): void {
  checks.push(isUnderWay);
}

/** Whether a camera is being added, is playing, or is formatting its card. */
export const isCameraAtWork = (): boolean => checks.some((isUnderWay) => isUnderWay());
