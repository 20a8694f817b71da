/**
 * English hints that explain the dashboard to a new user, with the buttons to step through them.
 * The texts currentPlace, temperatureDevice and createShortcuts contain line-break tags, which
 * show as breaks only when the text is rendered as markup; a plain template value would display
 * the tags themselves.
 */
export const dashboardTutorial = {
  menuTitle: "View Tutorial",
  armingModeStatus: "Arming mode status",
  armDisarmTap: "Tap to arm / disarm",
  currentPlace: "Current place. <br> Tap to view other places",
  viewNotifications: "Tap to view open notifications",
  temperatureDevice: "Choose which device reports <br> the temperature",
  createShortcuts:
    "Create shortcuts to your favorite <br> cameras, Smart Home devices <br>and Smart Rules",
  yourRepeater: "Your extender appears when needed to serve as backup system",
  skip: "Skip",
  next: "Next",
  gotIt: "Got it",
  repeater1: "Extender-1",
} as const;
