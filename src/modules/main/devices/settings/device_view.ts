/*
 * Shows the page of one device and saves or drops what the user changed there. Rendering and
 * accepting both start from `#page`, which bundles the edited copy of the device with the draft,
 * the view model and the code guard, so the settings parts, the fault check and the save share one
 * state. Accepting checks for faults first, then guards the access code, then saves, and leaves
 * only if the user is still here. Finished polls either refresh the edited copy or close the page
 * once the device is gone.
 */
import Backbone from "backbone";
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { showRefused } from "@/common/form_guide";
import { GuardedCode } from "@/common/forms/guarded_code";
import { button, type Content, field, sectionHeader } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { settingsOf } from "@/modules/main/devices/kinds";
import { devicesManager } from "@/services/devices/devices_manager";
import { type DeviceDraft, editedDevice } from "@/services/devices/edit/edited_device";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { appState } from "@/services/navigation/app_state";
import { navigationState } from "@/services/navigation/navigation_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { updateAgent } from "@/services/polling/update_agent";
import { userManager } from "@/services/users/user_manager";
import { askHdCamera } from "./camera_rows";
import type { DeviceOptions, DevicePage, PageState } from "./device_page";
import { deviceState } from "./face";
import { type Fault, findFault, findNameFault } from "./faults";
import { canJoinNetwork, joinExistingNetwork } from "./network_join";
import { saveDevice } from "./save";
import { isBeingTested } from "./signal_strength";
import { getOwner, givesCode, isOwnTag, isReservedTag, isTag } from "./tag_code";

/** The page of a device: its state, its name, and the settings of its kind. */
export default class DeviceView extends View<DeviceOptions> {
  override viewModel = new Backbone.Model<PageState>();
  readonly #draft: DeviceDraft;
  /**
   * The condition is a function because field initializers run before the constructor body assigns
   * `#draft`. Reading the edits directly here would fail.
   */
  readonly #code = new GuardedCode(this, () => "accessCode" in this.#draft.edits);
  /**
   * The address at creation, which `#followPoll` compares with the present one to see whether the
   * user is already elsewhere.
   */
  readonly #address = location.hash;

  constructor(options: DeviceOptions) {
    super(options);
    this.#draft = options.model;
    // `listenTo` calls the handler with this view as `this`, so the private method can be passed
    // unbound.
    this.listenTo(appState, "updatedDevices:completed", this.#followPoll);
    for (const source of [panelServicePackage, userManager, panelConfigurationsService]) {
      this.listenTo(source, "change", this.renderSoon);
    }
    // While the agent is behind, `deviceState` shows a spinner unless it has a trouble or a fixed
    // status to show, so the page has to be drawn again when this flips.
    this.listenTo(updateAgent.agentModel, "change:isBehind", this.renderSoon);
  }

  override onShow(): void {
    this.#draft.editedBy(this, { hasOwnEdits: () => this.#hasSecretEdit() });
    const page = this.#page;
    if (page?.device.get("Type") === codes.deviceTypes.ProvisionCamera) void askHdCamera(page);
  }

  /**
   * Whether a code was typed while the stored one is hidden. This counts as an edit even if both
   * are the same. Otherwise, leaving without a question would show that a guess was right.
   */
  #hasSecretEdit(): boolean {
    const page = this.#page;
    return page !== undefined && givesCode(page) && !this.#code.isOpen;
  }

  /** Undefined if the device was removed. */
  get #page(): DevicePage | undefined {
    // Read anew on each access, so don't keep a page across a poll if you need the present device.
    const device = editedDevice.getCopy();
    return (
      device && {
        device,
        draft: this.#draft,
        isRestricted: !panelServicePackage.isManageDeviceAllowedByDeviceType(
          device.get("Type") ?? 0,
        ),
        state: this.viewModel,
        code: this.#code,
        redraw: () => this.render(),
        ended: this.removal,
      }
    );
  }

  override template(): Markup {
    const page = this.#page;
    if (!page) return nothing;
    const { device, isRestricted } = page;
    const isReserved = isReservedTag(device);
    // A restricted device can still be saved if it is the user's own tag: its name stays fixed,
    // but the buttons appear for its other settings. A reserved tag never gets buttons.
    const canSave = (!isRestricted || isOwnTag(device)) && !isReserved;
    // Input events bubble, so typing in any field of the form clears the refusal mark, not just
    // typing in the marked one.
    return html`<form class="stack" novalidate @submit=${this.#accept} @input=${this.#unmark}>
      ${deviceState(device)}
      ${field({
        name: "Name",
        label: texts.devicesSection.name,
        value: device.get("Name") ?? "",
        maxLength: 40,
        fixed: isRestricted || isReserved,
        isMarked: this.viewModel.get("refused") === "Name",
        onInput: (Name) => this.#draft.change({ Name }),
      })}
      ${
        isTag(device)
          ? field({
              name: "owner",
              label: texts.devicesSection.owner,
              value: getOwner(device)?.name ?? device.get("userName") ?? "",
              fixed: true,
            })
          : nothing
      }
      ${this.#settings(page)}
      ${
        canJoinNetwork(device) && !isRestricted
          ? button(texts.devicesSection.joinExistingNetwork, {
              kind: "secondary",
              onTap: () => void joinExistingNetwork(this.removal),
            })
          : nothing
      }
      ${canSave ? this.#buttons() : nothing}
    </form>`;
  }

  #settings(page: DevicePage): Content {
    const parts = settingsOf(page.device)
      .map((part) => part.show(page))
      .filter((part) => part !== nothing);
    // Parts may have nothing to show for this device. If that is true of all of them, the header
    // is dropped too.
    return parts.length
      ? html`<div>
          ${sectionHeader(texts.devicesSection.settings)}
          <div class="stack">${parts}</div>
        </div>`
      : nothing;
  }

  #unmark = () => this.viewModel.unset("refused");

  #buttons(): Content {
    return html`<div class="btn-container-bottom">
      ${button(getText("globalBtnCancel"), { kind: "secondary", onTap: () => this.#cancel() })}
      ${button(getText("globalBtnAccept"), { submit: true })}
    </div>`;
  }

  override events() {
    return { "change #Name": () => this.#checkName() };
  }

  /**
   * Warns early about a name that is taken, but neither marks the field nor blocks anything. A
   * name that is too short is only refused by `findFault` on accepting.
   */
  #checkName(): void {
    const device = editedDevice.getCopy();
    const fault = device && findNameFault(device, (device.get("Name") ?? "").trim());
    if (fault) showMessage(fault);
  }

  #accept = async (event: Event): Promise<void> => {
    event.preventDefault();
    const page = this.#page;
    if (!page) return;
    if (isBeingTested(page.device)) {
      const { signalStrengthTestInProgress } = texts.installationTool.toasts;
      PubSubService.publish("openToast", signalStrengthTestInProgress);
      return;
    }
    const fault = findFault(page);
    // Taken before the first wait, so that `isHere` can tell afterwards whether the user has left
    // this page in the meantime.
    const { isHere } = fromHere();
    // The order matters: a fault ends the attempt before the user is bothered with the code guard,
    // and nothing is saved until the guard has agreed. If the save fails, the page stays open.
    if (fault) this.#refuse(fault);
    else if (givesCode(page) && (!(await this.#code.mayDisarm()) || !isHere())) return;
    else if ((await this.#draft.whileSaved(() => saveDevice(page))) && isHere()) this.#leave();
  };

  /**
   * The mark is set and drawn before `showRefused` runs on the element. A fault without a field,
   * such as the one for cannon endpoints, sets `refused` to undefined and so removes an earlier
   * mark.
   */
  #refuse({ message, field: refused }: Fault): void {
    showMessage(message);
    this.viewModel.set({ refused });
    this.render();
    showRefused(this.el);
  }

  #cancel(): void {
    // The edits are dropped before the route changes, so none are left when the page closes.
    this.#draft.restore();
    this.#leave();
  }

  #leave(): void {
    if (location.hash.startsWith("#tagList")) PubSubService.publish("routeBack");
    else navigationState.goUp("controls");
  }

  /**
   * Leaves the page if the device was removed, unless the user is already on the way to another
   * page.
   */
  #followPoll(): void {
    // Looks in the manager's list and not at the edited copy, since the list tells whether the
    // device still exists.
    if (devicesManager.getDeviceByPkId(this.#draft.get("PkId"))) editedDevice.followPoll();
    else if (location.hash === this.#address) this.#leave();
  }
}
