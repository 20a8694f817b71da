/*
 * Draws two cards, each with an explanation and a button that is a plain link: one to the network
 * search, the other to the page for the UID. The page keeps no state and calls no service, so
 * everything that follows depends on the routes in the two links.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { button, card } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";

/** The two ways to add an HD camera: finding it on the network, or entering its UID. */
export default class IpCameraAddMethod extends View {
  override template(): Markup {
    const { IpCameraAddMethodNetworkSearch, IpCameraAddMethodManual } =
      texts.ipCameraManagerSection;
    return html`<div class="stack">
      ${card(html`<div class="stack">
        <p>${markup(["ipCameraManagerSection", "IpCameraNetworkSearchMessage"])}</p>
        ${button(IpCameraAddMethodNetworkSearch, { wide: true, href: "#controls/add/findIpCamera" })}
      </div>`)}
      ${card(html`<div class="stack">
        <p>${markup(["ipCameraManagerSection", "IpCameraManualMessage"])}</p>
        ${button(IpCameraAddMethodManual, {
          kind: "secondary",
          wide: true,
          href: "#controls/add/manualIpCamera",
        })}
      </div>`)}
    </div>`;
  }
}
