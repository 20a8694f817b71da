import { html } from "lit-html";
import { View } from "@/base/view";
import { emptyList } from "@/common/templates";

/** Stands in for the screens that are not there yet. */
export default class PendingScreen extends View {
  override className(): string {
    return "pending-screen centred";
  }

  override template() {
    return html`${emptyList({
      icon: "info",
      title: "Not there yet",
      text: "This screen is still being built.",
    })}`;
  }
}
