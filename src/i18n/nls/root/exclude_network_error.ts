/**
 * English popup for a failed network exclusion; its message names the OK button, so change both
 * together.
 */
export const ExcludeNetworkError = {
  title: "Exclude network",
  message: "Exclude network process failed. Tap OK then try again.",
  button: "OK",
} as const;
