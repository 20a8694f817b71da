/*
 * Ties the favorites addresses to their screens. A screen's module is imported only when its
 * `load` runs, which keeps it out of the initial code.
 */
import { type Addresses, screen } from "@/modules/main/screen";

export const favoritesAddresses: Addresses = {
  favorites: screen({
    load: () => import("./favorites"),
    title: "favorites",
    back: "dashboard",
    animation: "fade",
  }),
  shortcuts: screen({
    load: () => import("./shortcuts_list"),
    title: "favorites",
    back: "favorites",
    animation: "fade",
    hideAside: true,
  }),
  "shortcuts/detail": screen({
    load: () => import("./shortcuts_detail"),
    title: "favorites",
  }),
};
