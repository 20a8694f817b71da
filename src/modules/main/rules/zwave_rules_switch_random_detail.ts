import { html } from "lit-html";
import { getText, texts } from "@/i18n/manager";
import { randomAction } from "@/services/rules/kinds/switches";
import { DetailScreen } from "./detail_screen";

/** A switch goes on and off at random, as if somebody were at home. */
export default class RandomAction extends DetailScreen<undefined> {
  override kind = () => randomAction;
  override start = () => undefined;
  override acceptLabel = () => getText("accept");
  override controls = () => html`<p>${texts.random}</p>`;
}
