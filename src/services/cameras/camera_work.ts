const checks: (() => boolean)[] = [];

/** Nobody leaves the screen while `isUnderWay`. */
export function mustStayWhile(isUnderWay: () => boolean): void {
  checks.push(isUnderWay);
}

/** Whether a camera is being added, plays, or has its card formatted. */
export const isCameraAtWork = (): boolean => checks.some((isUnderWay) => isUnderWay());
