/*
 * Shows a fixed notice in place of a list; it reads no data.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { emptyList } from "@/common/templates";

export default class Contacts extends View {
  override template(): Markup {
    return html`${emptyList({ icon: "contacts", title: "There are no contacts" })}`;
  }
}
