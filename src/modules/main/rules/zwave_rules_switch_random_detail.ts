import { html } from "lit-html";
import { getText, texts } from "@/i18n/manager";
import { randomAction } from "@/services/rules/kinds/switches";
import { DetailScreen } from "./detail_screen";

/**
 * Switches something on and off at random, as if somebody were at home. There is nothing to choose.
 */
export default class RandomAction extends DetailScreen<undefined> {
  override kind = () => randomAction;
  override start = () => undefined;
  override acceptLabel = () => getText("accept");
  override controls = () => html`<p>${texts.random}</p>`;
}
