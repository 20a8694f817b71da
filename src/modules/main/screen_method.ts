import type { AnyView } from "@/base/view";
import type { PlainTextKey } from "@/i18n/text_types";
import type { Params, Visit } from "@/lib/screen_router";
import type { OptionsOf, ScreenName } from "./screens";

/** How a screen stands in the frame: what header, menu and footer follow. */
interface Frame {
  /** Its name for the app state. Without one the name of the page before stays. */
  page?: string;
  /**
   * "slide" unless it says otherwise. "level" and "onward" fade after a top-level screen; from a
   * deeper one "level" slides back and "onward" forward.
   */
  animation?: "fade" | "level" | "onward" | "none";
  /** Makes a new screen even when this one is on show. */
  force?: true;
  /** What the footer highlights. */
  section: string;
  /** Shows the menu button in place of the back arrow. */
  toplevel?: boolean;
  /** A key, or a text that comes from a record. */
  title: PlainTextKey | (() => string | undefined);
  /**
   * Where the back arrow leads: an address with the route's parameters, or the page before when
   * there is none. `kept` leaves the previous screen's.
   */
  backLink?: string | false | typeof kept;
  reloadbutton?: true;
  gallerybutton?: true;
  reportbutton?: true;
  sendemailbutton?: boolean;
  /** The device that the header's settings button opens. */
  settingsOf?: string;
  /** No swipe opens the side menu. */
  hideAside?: boolean;
  /** What is left to do with the screen once it is there. */
  shown?: (screen: AnyView, params: Params) => void;
  /** A player may be turned with the phone. */
  turns?: true;
}

interface MethodOf<Name extends ScreenName> extends Frame {
  screen: Name;
  /** What the screen's constructor gets besides the route's `params`. */
  options?: (params: Params) => OptionsOf<Name>;
}

export type ScreenMethod = { [Name in ScreenName]: MethodOf<Name> }[ScreenName];

/** Checks a method whose screen's name is worked out. */
export function screenMethod<Name extends ScreenName>(method: MethodOf<Name>): ScreenMethod {
  return method as unknown as ScreenMethod;
}

/** All but the title, whose many keys the compiler can't merge. */
export type Details<Name extends ScreenName> = Partial<Omit<MethodOf<Name>, "title">>;

export const kept = Symbol("kept");

/** For a screen that depends on more than its address. Nothing leaves the screen that is there. */
export type FindScreen = (
  visit: Visit & { /** The address before. */ cameFrom?: string },
) => ScreenMethod | undefined | Promise<ScreenMethod | undefined>;

export type ScreenMethods = Record<string, ScreenMethod | FindScreen>;
