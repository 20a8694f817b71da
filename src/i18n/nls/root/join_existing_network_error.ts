/**
 * English popup for a failed network join; its message names the OK button, so change both
 * together.
 */
export const JoinExistingNetworkError = {
  title: "Join existing network",
  message: "Could not join existing network. Tap OK then try again.",
  button: "OK",
} as const;
