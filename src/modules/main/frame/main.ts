import { html } from "lit-html";
import type { Subscription } from "@/base/bus";
import { Layout } from "@/base/layout";
import type { AnyView } from "@/base/view";
import { focusTitle } from "@/common/templates";
import { leaveHere, type Params } from "@/lib/screen_router";
import { TransitionRegion } from "@/lib/transition_region";
import { isPhoneWithEdges } from "@/lib/util";
import { waitUntil } from "@/lib/wait";
import type { Arrival, Framed, FramedScreen } from "@/modules/main/screen";
import { lockOrientation, unlockOrientation } from "@/platform/screen";
import { alarmService } from "@/services/arming/alarm_service";
import { onlineService } from "@/services/hub/online_service";
import { appState } from "@/services/navigation/app_state";
import { navigationState } from "@/services/navigation/navigation_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { popupManager } from "@/services/popups/popup_manager";
import { beforeHubEnds } from "@/services/session/lifetime";
import { ApplicationFooter } from "./application_footer";
import { ApplicationHeader, readTitle } from "./application_header";
import { AsideMenu } from "./aside_menu";
import { goBack, goBackByKey, isBusy } from "./back_navigation";
import { Menu } from "./menu";

declare module "@/base/bus" {
  interface Topics {
    "dashboard:delayArmingBlockMenu": undefined;
    "dashboard:delayArmingEnableMenu": undefined;
  }
}

/** The frame of the main screens: side menu, header, content and footer. */
export default class MainView extends Layout<"menu" | "header" | "content" | "footer"> {
  /** The present screen. */
  #shown: Partial<FramedScreen> = {};
  /** The address at which the user entered the present section. */
  #cameFrom: string | undefined;
  #ending: Subscription | undefined;
  readonly #menu = new AsideMenu(this.el, this.removal);
  readonly #header = new ApplicationHeader({ title: runtimeService.get("productName") ?? "" });
  readonly #footer = new ApplicationFooter();

  constructor() {
    super();
    this.listenTo(popupManager, "popup:opening", this.closeMenu);
    this.listenTo(alarmService, "alarm:activated", this.closeMenu);
    this.listenTo(appState, "app:backButton", this.onBackKeyDown);
    this.whenRemoved(() => this.#ending?.remove());
    this.#followMenuBlocks();
  }

  override className(): string {
    return isPhoneWithEdges() ? "page-wrapper page-wrapper-iphone-x" : "page-wrapper";
  }

  override regionSpecs() {
    return {
      menu: ".js-menu",
      header: ".js-header",
      content: { selector: ".js-content", regionType: TransitionRegion },
      footer: ".js-footer",
    };
  }

  override events() {
    return {
      "click .js-show-menu": () => this.toggleMenu(),
      "click .js-back-menu": () => this.goBack(),
      "click .menu-right-space": () => this.closeMenu(),
    };
  }

  override template() {
    return html`<aside class="js-menu"></aside>
      <div id="content" class="js-main-container">
        <header id="main-header" class="js-header"></header>
        <main id="main-content" class="js-content"></main>
        <footer id="main-footer" class="js-footer"></footer>
      </div>`;
  }

  override onShow(): void {
    this.regions.header.show(this.#header);
    this.regions.menu.showInstance(Menu, { close: () => this.closeMenu() });
    this.regions.footer.show(this.#footer);
  }

  /**
   * Shows the screen of an address. The previous screen stays until the new one has been loaded.
   */
  async activate(row: Framed, arrival: Arrival): Promise<void> {
    const screen =
      typeof row === "function" ? await row({ ...arrival, cameFrom: this.#cameFrom }) : row;
    if (!screen) return;
    const { pattern, params, ended } = arrival;
    const { default: Screen } = await screen.load();
    if (ended.aborted) return;

    navigationState.pageBegins();
    const { content } = this.regions;
    const before = content.currentView;
    const next = content.showInstance(
      Screen,
      { ...screen.options?.(params), params },
      this.#showOptions(screen),
    );
    if (next !== before) this.#repeatTitle(screen, before);
    this.#follow({ section: pattern, ...screen }, params);
    if (screen.turns) this.#letTurn(ended);
    this.#endWithHub(pattern);
  }

  /**
   * Removes the previous screen, and shows the title and tabs of the next while it has to wait. Waits
   * while a popup covers the header, since screen readers wouldn't read out the title then.
   */
  async prepare(screen: FramedScreen, { pattern, params, ended }: Arrival): Promise<void> {
    const isSeen = () => !this.regions.header.el?.closest("[inert]");
    if (!(await waitUntil(isSeen, ended)) || this.#shown.section === pattern) return;
    this.regions.content.remove();
    this.#follow({ section: pattern, ...screen }, params);
  }

  /**
   * Removes the screen at a hub switch or a logout. Otherwise the old hub's screen, or one that is
   * still being loaded, would react to the next hub's data. Only the home screen stays, to show the
   * next hub. Endings run in reverse order, so this one is added last: the screen has to be removed
   * before the things that it shows, such as a player, are closed.
   */
  #endWithHub(pattern: string): void {
    this.#ending?.remove();
    this.#ending = beforeHubEnds(() => {
      leaveHere();
      if (pattern === "dashboard") this.regions.content.removeLeft();
      else this.regions.content.remove();
    });
  }

  /**
   * Screen readers read out the title when it changes. If the next screen has the same one, the title
   * takes the focus once the screen before has gone, unless the next screen uses the focus itself.
   */
  #repeatTitle(next: FramedScreen, before: AnyView | undefined): void {
    const { title } = this.#shown;
    if (!title || readTitle({ title }) !== readTitle(next)) return;
    before?.whenRemoved(() => queueMicrotask(() => focusTitle(this.el)));
  }

  #showOptions({ animation, force }: FramedScreen) {
    const isFromTop = this.#shown.toplevel;
    const fades = animation === "fade" || (isFromTop && /level|onward/.test(animation ?? ""));
    return {
      // The same screen for another device, clip or plan has to be created anew.
      key: location.hash,
      force,
      skipAnimation: animation === "none",
      animation: fades ? "fade" : "slide",
      direction: animation === "level" && !isFromTop,
    } as const;
  }

  /** Adapts the header, the menu and the footer to the new screen. */
  #follow(screen: FramedScreen & { section: string }, params: Params): void {
    const { section, back, hideAside = false } = screen;
    const before = this.#shown;
    this.#shown = { ...screen, hideAside, back: back && fillIn(back, params) };
    if (section !== before.section) this.#cameFrom = location.hash.slice(1);
    if (hideAside !== before.hideAside) this.#blockSwipes(hideAside);
    this.#footer.activateSection(section);
    this.#header.changeTitle(screen);
  }

  #letTurn(ended: AbortSignal): void {
    void unlockOrientation();
    this.el.classList.add("full-player");
    ended.addEventListener("abort", () => {
      void lockOrientation("portrait");
      this.el.classList.remove("full-player");
    });
  }

  /**
   * Follows the events that allow or forbid opening the menu with a swipe. The latest one counts.
   */
  #followMenuBlocks(): void {
    this.listenTo(onlineService, "onlineService:change", (_service, isOffline) =>
      this.#blockSwipes(isOffline),
    );
    this.subscribe("dashboard:delayArmingBlockMenu", () => this.#blockSwipes(true));
    this.subscribe("dashboard:delayArmingEnableMenu", () => this.#blockSwipes(false));
  }

  #blockSwipes(isBlocked: unknown): void {
    if (isBlocked) this.#menu.disableSwipes();
    else this.#menu.enableSwipes();
  }

  closeMenu(): void {
    this.#menu.close();
  }

  toggleMenu(): void {
    console.log("tap --> toggleMenu");
    if (this.#menu.isOpen) this.#menu.close();
    else this.#menu.open();
  }

  onBackKeyDown(): void {
    if (isBusy()) return;
    if (this.#menu.isOpen) this.#menu.close();
    else goBackByKey(this.#shown);
  }

  goBack(): void {
    goBack(this.#shown);
  }
}

/** Fills the parameters into an address such as "controls/device/:id". */
function fillIn(address: string, params: Params): string {
  return address.replace(/:(\w+)/g, (_name, name: string) => params[name] ?? "");
}
