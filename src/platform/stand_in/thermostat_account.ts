/*
 * Asks in a window whether the app may have access. "Allow" resolves with a token, while "Refuse"
 * or closing the window without a button rejects with "canceled".
 */
import type { Played } from ".";
import { openWindow } from "./window";

/** The maker's page on which the user signs in. */
export const thermostatAccount: Played<"NestPlugin"> = {
  obtainAccessToken: () =>
    new Promise((resolve, reject) => {
      const question = "May this app manage your thermostats?";
      openWindow(
        "Sign-in page of the thermostats' maker",
        question,
        ["Refuse", "Allow"],
        (button) =>
          button === "Allow"
            ? resolve({ token: "pretended-token", expiresIn: 3600 })
            : reject("canceled"),
      );
    }),
};
