/*
 * Draws the side menu from tiles, a list of entries and two last rows, and handles the taps on
 * them. Each drawing reads the plan, the runtime settings and the installation state afresh, so
 * the constructor mostly just ties redraws to the signals of other services. Taps on addresses
 * within the app share one method, which stops the link's own navigation and lets the navigation
 * state decide before the hash changes. Tiles for pages outside the app open their page directly
 * instead.
 */
import { html } from "lit-html";
import { View, type ViewOptions } from "@/base/view";
import { fitted, listRow, type MenuTile, sideMenu } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import {
  openInstallationTool,
  startInstallationTool,
} from "@/modules/main/installation/menu_entry";
import { isWebAddress, openWebPage } from "@/platform/web_page";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { reportAction } from "@/services/phone/analytics";
import { runtimeService } from "@/services/phone/runtime_service";
import { displayFeaturesLimitationsMessage } from "@/services/plan/limitation_popups";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { zolLogsIsEnabled } from "@/services/requests/debug_log";
import { dataModel } from "@/services/session/data_model";
import { sessionState } from "@/services/session/session_state";
import { findMenuEntries, hasHistory } from "./menu_entries";

interface MenuOptions extends ViewOptions {
  /**
   * Closes the menu when the user taps the entry of the present screen. Another screen closes the
   * menu when it opens.
   */
  close(): void;
}

/** The side menu: the areas of the app that the service plan includes, and the logout. */
export class Menu extends View<MenuOptions> {
  /**
   * Read once when the view is built, so a name that changes later in the session shows only in a
   * new menu.
   */
  readonly #userName = dataModel.session.get("username");

  constructor(options: MenuOptions) {
    super(options);
    this.subscribe("logs:enable", () => this.renderSoon());
    this.listenTo(panelServicePackage, "change", this.renderSoon);
    this.listenTo(installationToolService, "installationInfoUpdated", this.renderSoon);
    // Unlike the other subscriptions this one doesn't redraw: the service's event opens the tool
    // while the menu is listening.
    this.listenTo(installationToolService, "openInstallationToolDashboard", openInstallationTool);
  }

  /**
   * The logout has no address, so it gets its own handler, which hands the real logout to the
   * popup as a callback. The settings entry changes its icon while zolLogsIsEnabled() holds, which
   * is why "logs:enable" asks for another drawing.
   */
  override template() {
    const row = { chevron: false };
    return html`${sideMenu({
      label: "Menu",
      tiles: this.#tiles(),
      entries: findMenuEntries().map(({ address, icon, title }) =>
        listRow({
          ...row,
          ...this.#leadTo(address),
          icon: address === "#settings" && zolLogsIsEnabled() ? "tools" : icon,
          title: writeSmall(getText(title)),
        }),
      ),
      lastEntries: [
        listRow({
          ...row,
          icon: "logout",
          title: writeSmall(getText("menuLogout")),
          subtitle: fitted(this.#userName),
          onTap: () => openPopup("logout", () => sessionState.logoutFromApp()),
        }),
        listRow({
          ...row,
          ...this.#leadTo("#servicePackage"),
          icon: "plan",
          title: getText("menuServicePackage"),
          subtitle: panelServicePackage.getServicePackageName(),
        }),
      ],
    })}`;
  }

  /**
   * A condition that fails leaves a value such as false in the list, and the filter at the end
   * drops it. With the installation tool permitted, for example, the tile for referring a friend
   * becomes false, so these two never show together. The emergency tile disappears only for a
   * maximum of exactly 0.
   */
  #tiles(): MenuTile[] {
    const hasTool = installationToolService.isPermittedForInstallationMode();
    return [
      hasTool && {
        label: getText(["installationTool", "installationToolTitle"]),
        icon: "tools" as const,
        alarm: installationToolService.isInInstallationMode(),
        onTap: () => {
          startInstallationTool();
          reportAction("menu_startInstallationTool");
        },
      },
      !hasTool &&
        runtimeService.get("isReferFriendLinkEnabled") &&
        leadOut("referFriendLink", "menu_referAFriend", {
          label: getText("menuReferFriend"),
          icon: "gift",
        }),
      panelServicePackage.getMaxEmergencyContact() !== 0 && {
        ...this.#leadTo("#emergency"),
        label: getText("menuEmergencyContacts"),
        icon: "contacts" as const,
      },
      runtimeService.get("isSupportShown") &&
        leadOut("supportLink", "menu_support", { label: getText("menuSupport"), icon: "support" }),
    ].filter((tile) => typeof tile === "object");
  }

  /**
   * Spread into a row or tile, so that the link and its tap handler share one target.
   */
  #leadTo(href: string) {
    return { href, onTap: (event: Event) => this.#go(event, href) };
  }

  /**
   * Without preventDefault the browser would follow the href itself and change the hash before the
   * navigation state was asked.
   */
  #go(event: Event, address: string): void {
    event.preventDefault();
    event.stopPropagation();
    // No question about unsaved changes: the user stays here and only reads that the plan lacks
    // this.
    if (address === "#history" && !hasHistory()) displayFeaturesLimitationsMessage();
    else {
      // Nothing moves until the callback runs. Setting the hash to its present value fires no
      // event, so a tap on "#rules" while at "#rules" has to close the menu explicitly.
      navigationState.checkIfCanNavigate(() => {
        if (location.hash === address) this.options.close();
        else location.hash = address;
      });
    }
  }
}

/**
 * Changes a text in capitals to small letters after the first one. Only some of the menu's texts
 * are in capitals.
 */
function writeSmall(text: string): string {
  // A text counts as capitals if toUpperCase leaves it as it is: "MY HOME" becomes "My home",
  // while "My Home" stays. An empty text stays empty.
  return text === text.toUpperCase() ? text.charAt(0) + text.slice(1).toLowerCase() : text;
}

/** Returns a tile that opens a page outside the app, or nothing if the page's address isn't set. */
function leadOut(
  setting: "referFriendLink" | "supportLink",
  action: `menu_${string}`,
  look: MenuTile,
): MenuTile | undefined {
  // Read when the tile is built and kept by its handler. If isWebAddress refuses it, the result is
  // undefined, which the filter in #tiles drops.
  const url = runtimeService.get(setting) ?? "";
  const onTap = () => {
    openWebPage(url);
    reportAction(action);
  };
  return isWebAddress(url) ? { ...look, onTap } : undefined;
}
