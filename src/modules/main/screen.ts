import type { ViewClass } from "@/base/view";
import type { PlainTextKey } from "@/i18n/text_types";
import type { LoadScreen, Params } from "@/lib/screen_router";

type Given<Screen extends ViewClass> = NonNullable<ConstructorParameters<Screen>[0]>;

/** What a screen's constructor gets besides the address's `params`. */
type OptionsOf<Screen extends ViewClass> = [Given<Screen>] extends [never]
  ? object
  : Omit<Given<Screen>, "params">;

/** A screen that needs no options may do without. */
type Making<Screen extends ViewClass> =
  Partial<OptionsOf<Screen>> extends OptionsOf<Screen>
    ? { options?: (params: Params) => OptionsOf<Screen> }
    : { options: (params: Params) => OptionsOf<Screen> };

/** How a screen stands between header and footer. Most need no more than a title. */
export interface Look {
  /** A key, or a text that comes from a record. */
  title: PlainTextKey | (() => string | undefined);
  /**
   * Where the back arrow leads: an address with the parameters of this one. Without it the arrow leads
   * to the page before.
   */
  back?: string | false;
  /** One of the app's areas: it has the menu button in place of the back arrow. */
  toplevel?: boolean;
  /**
   * "slide" unless it says otherwise. "level" and "onward" fade after a top-level screen; from a
   * deeper one "level" slides back and "onward" forward.
   */
  animation?: "fade" | "level" | "onward" | "none";
  /** What the footer highlights and the header's buttons go by; the pattern where nothing else is said. */
  section?: string;
  /** Makes a new screen even when this one is on show. */
  force?: true;
  reloadbutton?: true;
  gallerybutton?: true;
  reportbutton?: true;
  sendemailbutton?: boolean;
  /** The device that the header's settings button opens. */
  settingsOf?: string;
  /** No swipe opens the side menu. */
  hideAside?: boolean;
  /** A player may be turned with the phone. */
  turns?: true;
}

interface Made {
  load: LoadScreen;
  options?: (params: Params) => object;
}

/** A screen in the frame: below the header, above the footer. */
export interface FramedScreen extends Made, Look {}

/** A screen without header, menu and footer. */
export interface FullPage extends Made {
  isFullPage: true;
}

/** What a row gets to know of whoever comes to its address. */
export interface Arrival {
  /** The row's own. */
  pattern: string;
  params: Params;
  /** Ends when the user goes on to another address. */
  ended: AbortSignal;
  /** The address before. */
  cameFrom?: string;
}

/** For an address that shows one thing or another. Nothing leaves the screen that is there. */
export type FindScreen = (
  arrival: Arrival,
) => FramedScreen | undefined | Promise<FramedScreen | undefined>;

export type Framed = FramedScreen | FindScreen;

/**
 * The addresses of a subject, by their patterns: "users/:id" has a parameter, and what stands in
 * brackets may be missing. The first that fits an address has it.
 */
export type Addresses = Readonly<Record<string, Framed | FullPage>>;

/** The row of one address. The compiler checks `options` against the screen that `load` brings. */
export const screen = <Screen extends ViewClass>(
  row: { load: LoadScreen<Screen> } & Making<Screen> & Look,
): FramedScreen => row;

/** The row of a screen that stands alone. */
export const fullPage = <Screen extends ViewClass>(
  row: { load: LoadScreen<Screen> } & Making<Screen>,
): FullPage => ({ ...row, isFullPage: true });

/** For an address that nothing answers to any more: shows the list that it belonged to. */
export function redirect(address: string): undefined {
  location.replace(`#${address}`);
}
