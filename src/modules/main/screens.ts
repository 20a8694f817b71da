import type { ViewClass } from "@/base/view";
import type { pendingScreens } from "./pending_screens";

/** A screen's module exports its class as its default. */
export type LoadScreen = () => Promise<{ default: ViewClass }>;

/** The screens that are there, by the path of their module. Each is a file that loads when needed. */
const screens = {
  application_dashboard: () => import("./views/application_dashboard"),
  "common/email_confirmation": () => import("@/common/views/email_confirmation"),
  "common/eula_and_privacy_notice": () => import("@/common/views/eula_and_privacy_notice"),
  controls: () => import("./views/controls"),
  debug: () => import("./views/debug"),
  "devices/select_panel": () => import("./views/devices/select_panel"),
  "fullscreen/about": () => import("@/modules/fullscreen/views/about"),
  "settings/logs_time_select": () => import("./views/settings/logs_time_select"),
  "settings/settings_exit_delay": () => import("./views/settings/settings_exit_delay"),
} satisfies Record<string, LoadScreen>;

type Screens = typeof screens;

/** What a screen is made with. Of one that is still to come nothing is known. */
export type OptionsOf<Name extends ScreenName> = Name extends keyof Screens
  ? Omit<
      NonNullable<ConstructorParameters<Awaited<ReturnType<Screens[Name]>>["default"]>[0]>,
      "params"
    >
  : object;

export type ScreenName = keyof typeof screens | (typeof pendingScreens)[number];

const pendingScreen: LoadScreen = () => import("./views/pending_screen");

export async function loadScreen(name: ScreenName): Promise<ViewClass> {
  const load = (screens as Partial<Record<ScreenName, LoadScreen>>)[name] ?? pendingScreen;
  return (await load()).default;
}
