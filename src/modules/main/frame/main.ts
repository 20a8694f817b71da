import Backbone from "backbone";
import { html } from "lit-html";
import type { Subscription } from "@/base/bus";
import { Layout } from "@/base/layout";
import { getText } from "@/i18n/manager";
import { leaveHere, type Params } from "@/lib/screen_router";
import { TransitionRegion } from "@/lib/transition_region";
import { isPhoneWithEdges } from "@/lib/util";
import type { Arrival, Framed, FramedScreen } from "@/modules/main/screen";
import { lockOrientation, unlockOrientation } from "@/platform/screen";
import { alarmService } from "@/services/arming/alarm_service";
import { onlineService } from "@/services/hub/online_service";
import { appState } from "@/services/navigation/app_state";
import { navigationState } from "@/services/navigation/navigation_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { popupManager } from "@/services/popups/popup_manager";
import { whenHubEnds } from "@/services/session/lifetime";
import { ApplicationFooter } from "./application_footer";
import { ApplicationHeader } from "./application_header";
import { AsideMenu } from "./aside_menu";
import { goBack, goBackByKey, isBusy } from "./back_navigation";
import { Menu } from "./menu";

declare module "@/base/bus" {
  interface Topics {
    "dashboard:delayArmingBlockMenu": undefined;
    "dashboard:delayArmingEnableMenu": undefined;
  }
}

/** The screen on show, as header, menu and footer follow it. */
interface ScreenState {
  section: string;
  toplevel: boolean;
  backLink: string | false;
  reloadbutton: boolean;
  gallerybutton: boolean;
  reportbutton: boolean;
  sendemailbutton: boolean;
  headerSettingButton: boolean;
  headerSettingButtonDeviceId: string;
  hideAside: boolean;
}

/** The frame of the main screens: side menu, header, content and footer. */
export default class MainView extends Layout<"menu" | "header" | "content" | "footer"> {
  override viewModel = new Backbone.Model<Partial<ScreenState>>();
  /** Where the section changed last. */
  historyStack: { section?: string; fragment: string }[] = [];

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
    this.#followScreen();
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

  override ignoreViewModel(): boolean {
    return true;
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

  /** Shows the screen of an address. Until it is there, the one before stays as it was. */
  async activate(row: Framed, arrival: Arrival): Promise<void> {
    const cameFrom = this.historyStack.at(-1)?.fragment;
    const screen = typeof row === "function" ? await row({ ...arrival, cameFrom }) : row;
    if (!screen) return;
    const { pattern, params, ended } = arrival;
    const { default: Screen } = await screen.load();
    if (ended.aborted) return;

    navigationState.pageBegins();
    this.regions.content.showInstance(
      Screen,
      { ...screen.options?.(params), params },
      this.#showOptions(screen),
    );
    this.#describe({ section: pattern, ...screen }, params);
    if (screen.turns) this.#letTurn(ended);
    this.#endWithHub(pattern);
  }

  /**
   * A screen of the old hub, or one on its way, would be there when the next one's data comes, and act
   * on it. It goes before all that it shows, so it says so last.
   */
  #endWithHub(pattern: string): void {
    this.#ending?.remove();
    this.#ending = whenHubEnds(() => {
      leaveHere();
      if (pattern !== "dashboard") this.regions.content.remove();
    });
  }

  #showOptions({ animation, force }: FramedScreen) {
    const isFromTop = this.viewModel.get("toplevel");
    const fades = animation === "fade" || (isFromTop && /level|onward/.test(animation ?? ""));
    return {
      // Another device, clip or plan is another screen.
      key: location.hash,
      force,
      skipAnimation: animation === "none",
      animation: fades ? "fade" : "slide",
      direction: animation === "level" && !isFromTop,
    } as const;
  }

  /** Everything is set before anyone hears of it. */
  #describe(screen: FramedScreen, params: Params): void {
    const { section, title, back = false, settingsOf } = screen;
    const { toplevel = false, hideAside = false, reloadbutton = false } = screen;
    const { gallerybutton, reportbutton, sendemailbutton } = screen;
    this.viewModel.set({
      section,
      toplevel,
      reloadbutton,
      hideAside,
      backLink: back && fillIn(back, params),
      ...(gallerybutton && { gallerybutton }),
      ...(reportbutton && { reportbutton }),
      ...(sendemailbutton !== undefined && { sendemailbutton }),
      ...(settingsOf && { headerSettingButton: true, headerSettingButtonDeviceId: settingsOf }),
    });
    // Two screens may have the same title and yet other buttons.
    this.#header.changeTitle(this.viewModel, () =>
      typeof title === "function" ? (title() ?? "") : getText(title),
    );
  }

  #letTurn(ended: AbortSignal): void {
    void unlockOrientation();
    this.el.classList.add("full-player");
    ended.addEventListener("abort", () => {
      void lockOrientation("portrait");
      this.el.classList.remove("full-player");
    });
  }

  #followScreen(): void {
    const header = this.#header;
    const { viewModel } = this;
    this.listenTo(viewModel, "change:section", (_state, section) => {
      this.historyStack = [{ section, fragment: location.hash.slice(1) }];
      this.#footer.activateSection(viewModel, section);
    });
    this.listenTo(viewModel, "change:toplevel", header.showMenuButton.bind(header));
    this.listenTo(viewModel, "change:reloadbutton", header.showRefreshButton.bind(header));
    this.listenTo(viewModel, "change:gallerybutton", header.showGalleryButton.bind(header));
    this.listenTo(viewModel, "change:reportbutton", header.showSendReportBtn.bind(header));
  }

  /** Whoever spoke last decides whether a swipe opens the menu. */
  #followMenuBlocks(): void {
    const block = (isBlocked: unknown) =>
      isBlocked ? this.#menu.disableSwipes() : this.#menu.enableSwipes();
    this.listenTo(this.viewModel, "change:hideAside", (_state, isHidden) => block(isHidden));
    this.listenTo(onlineService, "onlineService:change", (_service, isOffline) => block(isOffline));
    this.subscribe("dashboard:delayArmingBlockMenu", () => block(true));
    this.subscribe("dashboard:delayArmingEnableMenu", () => block(false));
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
    else goBackByKey(this.viewModel.attributes);
  }

  goBack(): void {
    goBack(this.viewModel.attributes);
  }
}

/** "controls/device/:id" with the id of the route. */
function fillIn(address: string, params: Params): string {
  return address.replace(/:(\w+)/g, (_name, name: string) => params[name] ?? "");
}
