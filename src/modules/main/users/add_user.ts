/*
 * Offers two links, one to the form for a new account and one to the form for an existing account;
 * nothing is stored here, so the choice lives in the address alone.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";

/** Asks whether the person to add already has an account. */
export default class AddUser extends View {
  override template(): Markup {
    const { existingUser, newUser, whatType } = texts.users;
    return html`<div class="stack">
      <p class="muted">${whatType}</p>
      ${settingRows([
        { label: newUser, icon: "add", href: "#users/create/new" },
        { label: existingUser, icon: "account", href: "#users/create/existing" },
      ])}
    </div>`;
  }
}
