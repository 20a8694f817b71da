/**
 * English texts for an ended session; password holds the request to log in again, not a field
 * label.
 */
export const credentials = {
  changed: "Session Ended",
  password: "Your session has ended - please log in again",
  accept: "Accept",
} as const;
