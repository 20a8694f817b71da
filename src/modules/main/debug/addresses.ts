/*
 * Gives the table of polled hub states the top-level address `debug`.
 */
import { type Addresses, screen } from "@/modules/main/screen";

export const debugAddresses: Addresses = {
  debug: screen({
    load: () => import("./debug"),
    title: () => "Zol Debug",
    toplevel: true,
  }),
};
