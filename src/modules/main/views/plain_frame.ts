/*
 * Draws a simple frame for the screens: a header that follows its view model, and a menu and a
 * footer with fixed entries. The header's methods that take a value have the signature of a
 * Backbone change handler, the model first and the new value second, so they can be bound directly
 * to attributes of a state model.
 */
import type Backbone from "backbone";
import BackboneLib from "backbone";
import { html } from "lit-html";
import { View, type ViewOptions } from "../../../base/view";
import { headerBar, iconButton, listRow, sideMenu, tabBar } from "../../../common/templates";
import { getText } from "../../../i18n/manager";

/** Stands in for the header, side menu and footer until they are there. */

export class ApplicationHeader extends View<ViewOptions & { title: string }> {
  /**
   * Until told otherwise, the header is that of a top-level screen: the menu button and no title.
   */
  override viewModel = new BackboneLib.Model({ title: "", showmenu: true });

  override template() {
    // The menu and back buttons share one place, so a screen has one or the other. Neither gets a
    // tap handler here; their js- classes are there to be found by.
    const isTop = this.viewModel.get("showmenu");
    return html`${headerBar({
      title: this.viewModel.get("title") ?? "",
      start: isTop
        ? iconButton("menu", "Menu", { class: "js-show-menu" })
        : iconButton("back", "Back", { class: "js-back-menu" }),
    })}`;
  }

  changeTitle(_state: Backbone.Model, title: string): void {
    this.viewModel.set({ title });
  }
  showMenuButton(_state: Backbone.Model, showmenu: boolean): void {
    this.viewModel.set({ showmenu });
  }
  /**
   * Accepts the call without any effect, as this header draws no such button.
   */
  showRefreshButton(_state: Backbone.Model, _value: boolean): void {}
  showGalleryButton(_state: Backbone.Model, _value: boolean): void {}
  showSendReportBtn(_state: Backbone.Model, _value: boolean): void {}
  changeDevices(): void {}
}

export class Menu extends View {
  override template() {
    return html`${sideMenu({
      entries: [
        listRow({ title: getText("menuDevices"), href: "#controls" }),
        listRow({ title: getText("menuHistory"), href: "#history" }),
        listRow({ title: getText("menuSettings"), href: "#settings" }),
      ],
    })}`;
  }
}

export class ApplicationFooter extends View {
  override template() {
    return html`${tabBar([
      { label: getText("mainFooter"), icon: "home", href: "#dashboard", middle: "disarmed" },
    ])}`;
  }
  /**
   * The bar has one tab and looks the same in every section.
   */
  activateSection(_state: Backbone.Model, _section: string): void {}
}
