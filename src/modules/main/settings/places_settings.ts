import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { field, sectionHeader, settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { isComposed } from "@/lib/composition";
import { askIn, showMessage } from "@/lib/messages";
import type { ScreenOptions } from "@/lib/screen_router";
import { hubsService } from "@/services/hub/hubs_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { navigationState } from "@/services/navigation/navigation_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { whileSessionLasts } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";
import { sessionState } from "@/services/session/session_state";
import { generalService } from "@/services/settings/general_service";
import { hubPlace } from "@/services/settings/hub_place";
import { followTimeZone } from "./follow_time_zone";

const longestName = 40;
/**
 * A name that isn't longer than this is probably unfinished, so the user is asked before leaving.
 */
const shortName = 2;

/** The name and place of the current hub, and the ways to the other hubs. */
export default class PlacesSettings extends View<ScreenOptions> {
  readonly #address = location.hash;
  /**
   * True from the first tap on the name until the user has finished it, even if something else
   * takes the focus in between.
   */
  #isNaming = false;
  /**
   * Saves the name. It does nothing after a hub switch, since the name was meant for the old hub.
   */
  readonly #rename = whileSessionLasts(() => {
    const name = this.#typedName();
    if (name) void generalService.changePanelName(name);
    else showMessage(texts.places.popups.badPanelNamePopup);
  });

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(hubsService, "sync defaultHubChanged", this.renderSoon);
    this.listenTo(panelSettings, "panelNameChange", this.renderSoon);
    this.listenTo(panelSettings, "polling:received:PanelSettings", this.renderSoon);
    this.listenTo(panelServicePackage, "change", this.renderSoon);
    this.listenTo(hubPlace, "change", this.renderSoon);
    this.whenRemoved(() => navigationState.removeNavigationBlock(this.cid));
    this.whenRemoved(this.#leave);
    hubPlace.endChoice();
    followTimeZone(this);
    void hubsService.recoverData();
  }

  override events() {
    return {
      "focusin input": () => this.#beginName(),
      "focusout input": () => this.#isFocusBorrowed() || this.#finishName(),
      "keydown input": (event: Event) => this.#leaveByKey(event as KeyboardEvent),
      "keyup input": () => this.#guard(),
    };
  }

  override template(): Markup {
    const { places } = texts;
    const { isActionAllowed } = panelServicePackage;
    const timeZone = isActionAllowed("ManageTimeZone") ? "#settings/timeZone" : undefined;
    return html`<div class="stack">
        ${settingRows([
          {
            label: places.currentPlace,
            value: panelSettings.getCurrentPanelName(),
            href: "#settings/places/setCurrentHub",
          },
        ])}
        <p class="muted">${places.currentPlaceSubtitle}</p>
        ${field({
          name: "hubName",
          label: places.name,
          value: this.#isNaming ? undefined : panelSettings.getCurrentPanelName(),
          hint: places.nameSubtitle,
          maxLength: longestName,
          enterKey: "done",
          fixed: !isActionAllowed("ManageHubName"),
        })}
        ${settingRows([
          {
            label: places.apn,
            href: "#settings/places/apnSettings",
            isShown: isActionAllowed("ManageAPN"),
          },
          { label: places.timezone, value: hubPlace.getTimeZoneName(), href: timeZone },
        ])}
      </div>
      ${sectionHeader(places.otherPlaces)}
      ${settingRows([
        {
          label: places.defaultPlace,
          value: hubsService.getHubNameById(hubsService.getDefaultPanelId()),
          href: "#settings/places/setDefaultHub",
        },
        {
          label: places.addNewPlace,
          onTap: () => void this.#addPlace(),
          isShown: runtimeService.get("isHubRegistrationEnabled") === "true",
        },
      ])}`;
  }

  /**
   * A redraw puts the hub's name back into the field, so the user needn't be asked about it any
   * more.
   */
  override onRender(): void {
    if (this.#typedName().length > shortName) navigationState.removeNavigationBlock(this.cid);
  }

  get #input(): HTMLInputElement | null {
    return this.find<HTMLInputElement>("input");
  }

  /**
   * Also runs when a popup closes and gives the focus back. If that popup has led to another
   * address, the unfinished name is dropped.
   */
  #beginName(): void {
    if (this.#isNaming) {
      queueMicrotask(() => {
        this.#isNaming &&= location.hash === this.#address;
      });
    }
    this.#isNaming = true;
  }

  /**
   * Saves the name when the screen is removed, but only after the present code has run: if the
   * reason was a hub switch or a logout, the session has ended by then, and the name is dropped. It
   * is also dropped behind a PIN prompt, since another person may have typed it.
   */
  #leave = (): void => {
    if (!pincodeService.pincodePopupIsBeingShown()) queueMicrotask(() => this.#finishName());
  };

  #finishName(): void {
    if (!this.#isNaming) return;
    this.#isNaming = false;
    this.#rename();
  }

  /**
   * Whether the field loses the focus only for a while: to another app, while the field stays the
   * active element, or to an alarm, the lock or a message above the screen.
   */
  #isFocusBorrowed(): boolean {
    return document.activeElement === this.#input || this.el.closest("[inert]") !== null;
  }

  #leaveByKey(event: KeyboardEvent): void {
    if (event.key === "Enter" && !isComposed(event)) this.#input?.blur();
  }

  #typedName(): string {
    return this.#input?.value.trim() ?? "";
  }

  #guard(): void {
    if (this.#typedName().length > shortName) navigationState.removeNavigationBlock(this.cid);
    else navigationState.blockNavigation({ key: this.cid, isInside: true });
  }

  /** A hub is registered without a session, so the user is logged out first. */
  async #addPlace(): Promise<void> {
    if (!this.#typedName() || !(await askIn("logout"))) return;
    if (await sessionState.logoutFromApp()) location.hash = "#ftrStepOne";
  }
}
