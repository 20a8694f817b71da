/*
 * Feeds steps straight to a command and checks the phases it reports.
 */
import { expect, test } from "vitest";
import { arming, HubCommand } from "./hub_command";

test("a command whose answer got lost is followed even if the user leaves the app once more", () => {
  const phases: string[] = [];
  const command = new HubCommand(arming, (phase) => phases.push(phase));
  // Neither "left" reports a phase, as "sent" and "unsure" don't list it.
  for (const step of ["asked", "left", "lost", "left", "timeUp"] as const) command.take(step);
  expect(phases).toEqual(["sent", "unsure", "givenUp"]);
});
