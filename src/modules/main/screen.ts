import type { ViewClass } from "@/base/view";
import type { PlainTextKey } from "@/i18n/text_types";
import type { LoadScreen, Params } from "@/lib/screen_router";

type Given<Screen extends ViewClass> = NonNullable<ConstructorParameters<Screen>[0]>;

/** The options that a screen's constructor takes besides the address's `params`. */
type OptionsOf<Screen extends ViewClass> = [Given<Screen>] extends [never]
  ? object
  : Omit<Given<Screen>, "params">;

/** `options` may be left out if the screen requires none. */
type Making<Screen extends ViewClass> =
  Partial<OptionsOf<Screen>> extends OptionsOf<Screen>
    ? { options?: (params: Params) => OptionsOf<Screen> }
    : { options: (params: Params) => OptionsOf<Screen> };

/** How a screen appears between the header and the footer. Most screens need only a title. */
export interface Look {
  /** A key of the texts, or a function for a title from a record, such as a device's name. */
  title: PlainTextKey | (() => string | undefined);
  /**
   * Where the back arrow leads. The parameters of the present address are filled in. Without
   * `back`, the arrow leads to the previous page.
   */
  back?: string | false;
  /** One of the app's areas: it has the menu button in place of the back arrow. */
  toplevel?: boolean;
  /**
   * The default is to slide. "level" and "onward" fade after a top-level screen. After a deeper
   * one, "level" slides back and "onward" slides forward.
   */
  animation?: "fade" | "level" | "onward" | "none";
  /**
   * Decides which tab the footer highlights and what the header's buttons do. The default is the
   * address's pattern.
   */
  section?: string;
  /** Creates a new screen even if the same one is already shown. */
  force?: true;
  reloadbutton?: true;
  gallerybutton?: true;
  reportbutton?: true;
  sendemailbutton?: boolean;
  /** The device that the header's settings button opens. */
  settingsOf?: string;
  /** Keeps a swipe from opening the side menu. */
  hideAside?: boolean;
  /** Lets the screen turn with the phone, as for a player. */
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

/** One visit of an address, as it is passed to the address's row. */
export interface Arrival {
  /** The pattern of the row, such as "users/:id". */
  pattern: string;
  params: Params;
  /** Aborted when the user goes to another address. */
  ended: AbortSignal;
  /** The address at which the user entered the section that is still shown. */
  cameFrom?: string;
}

/**
 * For an address that can show different screens. If the function returns nothing, the present
 * screen stays.
 */
export type FindScreen = (
  arrival: Arrival,
) => FramedScreen | undefined | Promise<FramedScreen | undefined>;

export type Framed = FramedScreen | FindScreen;

/**
 * The addresses of a subject, by their patterns: "users/:id" has a parameter, and a part in
 * brackets is optional. The first pattern that matches an address is used.
 */
export type Addresses = Readonly<Record<string, Framed | FullPage>>;

/** The row of one address. The compiler checks `options` against the screen's class. */
export const screen = <Screen extends ViewClass>(
  row: { load: LoadScreen<Screen> } & Making<Screen> & Look,
): FramedScreen => row;

/** The row of a screen without header, menu and footer. */
export const fullPage = <Screen extends ViewClass>(
  row: { load: LoadScreen<Screen> } & Making<Screen>,
): FullPage => ({ ...row, isFullPage: true });

/** Opens another address instead, such as the list of a record that no longer exists. */
export function redirect(address: string): undefined {
  location.replace(`#${address}`);
}
