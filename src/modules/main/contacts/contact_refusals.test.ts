/*
 * Passes refused replies through `isDone` with the table of contact refusals, and compares the
 * popup's message. Code 115 has no entry of its own, so `other` puts the number into its text.
 */
import { expect, test } from "vitest";
import { PubSubService } from "@/base/bus";
import { isDone } from "@/services/requests/refusal_table";
import { contactRefusals } from "./contact_refusals";

let said = "";
PubSubService.subscribe("openPopup", ({ options }) => {
  said = options?.modelParams.message;
});

test.each([
  [162, "Can’t connect to server. Try again"],
  [165, "Can’t connect to server. Try again"],
  [166, "Your hub is not registered with a monitoring service"],
  [115, "Unknown error occurred (115). Please try again later."],
])('if the server refuses contacts with code %i, the message is "%s"', (Response, expected) => {
  isDone({ kind: "reply", reply: { Response, url: "", apiMethod: "" } }, contactRefusals());
  expect(said).toBe(expected);
});
