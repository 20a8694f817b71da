/*
 * Gives one account screen two addresses, which differ here only in where going back leads.
 */
import { type Addresses, screen } from "@/modules/main/screen";

const account = screen({
  load: () => import("./nest_settings"),
  title: ["nestAccount", "title"],
  animation: "fade",
});

export const nestAddresses: Addresses = {
  "controls/nest": { ...account, back: "controls/add" },
  "controls/nestDetails": { ...account, back: "controls" },
};
