/**
 * English labels for alarms; FIRE reads "Smoke", and "ALL SIRENS" contains a space, so it needs
 * quotes.
 */
export const alarms = {
  ALERT: "Alert",
  DETECTION: "Detection",
  CLOSE: "Close",
  VIEW: "View",
  FIRE: "Smoke",
  "ALL SIRENS": "All sirens",
  EVENT: "Event",
} as const;
