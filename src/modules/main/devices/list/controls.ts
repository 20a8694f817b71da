/*
 * Draws the list from shared models and puts a check before what a tap on a row does. Changes of
 * the devices, the plan, the hub's state or the linked accounts ask for a new rendering;
 * `template` then builds one section for the hub and one for each repeater, and `onRender` adapts
 * the editing mode to what can still be removed. Opening and removing go through `#isReachable`,
 * with an exception for tags. The address `controls&RemoveZWave` also starts the removal of a
 * Z-Wave device as soon as the list is shown.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { ListEditing } from "@/common/list_editing";
import { button, emptyList, recordList, sectionHeader, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { newDeviceChoices } from "@/services/devices/commands/new_device";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { tellOffline } from "@/services/hub/offline_message";
import { hubState } from "@/services/hub/panel_state";
import { panelsSynchronizationService } from "@/services/hub/panels_synchronization_service";
import { navigationState } from "@/services/navigation/navigation_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { isAccepted } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { currentHub } from "@/services/session/data_model";
import { canRemove, haveRemovableDevices } from "./manageable";
import { removeDevice, unpairZwaveDevice } from "./removal";
import { replaceDevice } from "./replacement";
import { deviceRow } from "./row";
import { hubDevices, outsideAccount, repeaterSections } from "./sections";

const { ProvisionCamera, Tag } = codes.deviceTypes;
/** Types of devices that are reached without the hub. */
const outside: readonly unknown[] = [ProvisionCamera, outsideAccount];

/**
 * The list of all devices of the hub and its repeaters. They can be opened, added, removed and
 * replaced here.
 */
export default class DeviceList extends View<ScreenOptions> {
  readonly #editing = new ListEditing(this, { icon: "icon-ic_trash" });
  readonly #actions = {
    open: (event: Event, device: Device) => this.#open(event, device),
    replace: (device: Device) => void replaceDevice(device, this.removal),
    reload: (device: Device) => void this.#reload(device),
  };

  constructor(options: ScreenOptions) {
    super(options);
    for (const source of [devicesManager, panelServicePackage, hubState]) {
      // Collections report added, removed and reset records, plain models only changes; one list
      // of events serves both.
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
    this.listenTo(
      externalPartyAccountsService,
      "polling:received:ExternalParties",
      this.renderSoon,
    );
  }

  override onShow(): void {
    if (this.options.params?.option === "RemoveZWave") void this.#unpair();
  }

  override template(): Markup {
    // Until the devices are known, an empty list would wrongly say that there are none.
    if (!devicesManager.isKnown()) return waiting();
    const devices = hubDevices();
    const isEmpty = devicesManager.isMainHubEmpty() || !devices.length;
    const repeaters = repeaterSections();
    // While the list is being edited, the button for adding is hidden.
    const canAdd = panelServicePackage.isManageAnyDeviceTypesAllowed() && !this.#editing.isOn;
    const { addNewDevice, mainHub, noDevicesFound } = texts.devicesSection;
    return html`${
      canAdd ? button(addNewDevice, { href: "#controls/add", icon: "add", wide: true }) : nothing
    }
    ${repeaters.length || !isEmpty ? sectionHeader(mainHub) : nothing}
    ${
      isEmpty ? emptyList({ icon: "devices", title: noDevicesFound }) : this.#list(devices, mainHub)
    }
    ${repeaters.map(
      ({ repeater, devices }) => html`${sectionHeader(repeater?.get("Name"))}
        ${this.#list(devices, repeater?.get("Name"))}`,
    )}`;
  }

  override onRender(): void {
    const canEdit = panelServicePackage.isManageAnyDeviceTypesAllowed() && haveRemovableDevices();
    // Ends the editing when its last reason is gone, for instance after the only removable device
    // has disappeared or the plan has changed.
    if (!canEdit && this.#editing.isOn) this.#editing.end();
    else this.#editing.follow(canEdit);
  }

  #list(devices: Device[], label?: string): Markup {
    return recordList(
      devices,
      ({ id }) => id,
      (device) => deviceRow(device, this.#actions, this.#beside(device)),
      label,
    );
  }

  #beside(device: Device) {
    // Decided at each rendering, whereas `#remove` checks at the tap whether the device can be
    // reached at that moment.
    const remove = canRemove(device) ? () => this.#remove(device) : undefined;
    return this.#editing.slots({ key: device.id, name: device.get("Name") ?? "", remove });
  }

  #remove(device: Device): void {
    // A repeater that is offline may be gone for good, so it doesn't keep a tag from being removed.
    const isHubEnough = device.get("Type") === Tag && !hubState.isPanelOffline();
    // For a tag on an offline repeater, with the hub online, `#isReachable` isn't even called, so
    // no message appears and the removal begins.
    if (isHubEnough || this.#isReachable(device)) void removeDevice(device, this.removal);
  }

  #open(event: Event, device: Device): void {
    // Keeps the browser from following the row's link; the message has already been shown by the
    // check.
    if (!this.#isReachable(device)) event.preventDefault();
  }

  /** Whether the device can be opened or removed now. If not, a message says why. */
  #isReachable(device: Device): boolean {
    const { PanelId = 0, Type } = device.attributes;
    // Cameras and accounts in `outside` pass even if their panel is offline. This check comes
    // first, so a tag on an offline panel gets the offline message and not the one about syncing.
    if (hubState.getPanelStateFromPanelId(PanelId)?.IsPanelOffline && !outside.includes(Type)) {
      tellOffline(PanelId);
      return false;
    }
    if (Type === Tag && !panelsSynchronizationService.isSystemSynced()) {
      PubSubService.publish("openToast", texts.devicesSection.toastMessages.syncIssues);
      return false;
    }
    return true;
  }

  async #reload(device: Device): Promise<void> {
    const { Pending, Reloading } = codes.deviceAddStatusCodes;
    // Marked before the request, so that the list can show the reloading while the answer is
    // awaited.
    devicesManager.updateDeviceAddStatus(device.id, Reloading);
    const outcome = await externalPartyAccountsService.externalPartyRefresh({
      ExternalPartyRefreshType: "Cameramanager",
      DeviceId: device.get("Id"),
    });
    if (isAccepted(outcome)) return;
    // The device may have been replaced, removed or given a new status during the wait. It is
    // therefore looked up again, and only the mark set above is taken back: a status that is no
    // longer `Reloading` stays.
    if (devicesManager.getDeviceByPkId(device.id)?.get("AddStatus") === Reloading) {
      devicesManager.updateDeviceAddStatus(device.id, Pending);
    }
    tellUnexplained(outcome);
  }

  /**
   * Removes a Z-Wave device. The settings of the Z-Wave network lead here for that. The address is
   * replaced, so that the way back doesn't begin another removal.
   */
  async #unpair(): Promise<void> {
    // Read before the choices are cleared, since the panel would be lost otherwise. Without a
    // chosen panel, the current hub is used.
    const panelId = newDeviceChoices.get("PanelId") ?? currentHub();
    newDeviceChoices.clear();
    navigationState.popRoute("controls&RemoveZWave");
    history.replaceState(history.state, "", "#controls");
    // A removal is noticed when a device disappears from the list, so the list has to be known
    // first.
    if (!(await waitUntil(devicesManager.isKnown, this.removal))) return;
    void unpairZwaveDevice(panelId, this.removal);
  }
}
