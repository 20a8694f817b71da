/*
 * Shows the controller's present role and, for the hub's own controller, offers to make it primary
 * or to leave the network. Choosing "primary" only edits the draft, and the request goes out when
 * the device's page is saved. Leaving is different: the button starts it at once through
 * `leaveNetwork`.
 */
import { html, nothing } from "lit-html";
import type { Markup } from "@/base/view";
import type { Choice } from "@/common/forms/choice_screen";
import { button } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { getAttributeValue } from "@/lib/zwave_util";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { reportAction } from "@/services/phone/analytics";
import {
  isControllerPrimary,
  isControllerSecondary,
  isControllerSecondaryInclusion,
} from "@/services/smart_home/zwave/controller_role";
import { isHubController, leaveNetwork } from "./controller_network";
import { DeviceChoice } from "./device_choice";

/**
 * The names are also keys of `texts.devicesSection`, from which `choices` takes the labels.
 */
type Role = "secondary" | "secondaryInclusion" | "primary";

/** The role that the hub's controller has in the Z-Wave network of another controller. */
export default class ChangeNetworkStatus extends DeviceChoice<Role> {
  override choices(): Choice<Role>[] {
    // "secondaryInclusion" stands for every controller that isn't secondary, so a primary one sees
    // it beside "primary". A repeater's controller gets this single entry.
    const present = isControllerSecondary(this.draft) ? "secondary" : "secondaryInclusion";
    const roles: Role[] = isHubController(this.draft) ? [present, "primary"] : [present];
    return roles.map((value) => ({ value, label: texts.devicesSection[value] }));
  }

  /**
   * Primary is tested first and so wins over the others. If no role fits, no choice is marked.
   */
  override chosen(): Role | undefined {
    if (isControllerPrimary(this.draft)) return "primary";
    if (isControllerSecondary(this.draft)) return "secondary";
    return isControllerSecondaryInclusion(this.draft) ? "secondaryInclusion" : undefined;
  }

  /** Only "primary" can be chosen. A controller becomes secondary by joining another network. */
  override async choose(role: Role): Promise<boolean> {
    if (role !== "primary") return false;
    reportAction("devices_zWaveChangePrimary");
    editedDevice.updateItemDataZWave({ CONTROLLER_IS_REAL_PRIMARY: "True" });
    return true;
  }

  override template(): Markup {
    // The button is hidden only if both attributes are "True"; with just one of them it stays. The
    // values are texts, so a missing attribute counts as not true.
    const ties = ["CONTROLLER_NODE_ID_SERVER_PRESENT", "CONTROLLER_IS_SUC"];
    const isTied = ties.every((name) => getAttributeValue(this.draft, name) === "True");
    return html`<div class="stack">
      ${super.template()}
      ${
        isTied || !isHubController(this.draft)
          ? nothing
          : button(texts.devicesSection.excludeNetwork, {
              kind: "secondary",
              onTap: () => void leaveNetwork(this.removal),
            })
      }
    </div>`;
  }
}
