import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { classIcon, icon, list, listRow, waiting } from "@/common/templates";
import { closePopup } from "@/lib/popups";
import type { ScreenOptions } from "@/lib/screen_router";
import { waitUntil } from "@/lib/wait";
import { type NewDeviceChoices, newDeviceChoices } from "@/services/devices/commands/new_device";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { KindName } from "@/services/devices/kinds";
import { hubState } from "@/services/hub/panel_state";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { takeFirstStep } from "./first_step";
import { includeZwaveDevice } from "./inclusion";
import { isZwaveKind } from "./kind_groups";
import { addingOf, canAdd, iconOf, kinds, labelOf, typeOf } from "./kinds";
import { learnDevice } from "./learning";
import { searchNewDevice, watchForNewDevice } from "./new_device_search";
import { welcome } from "./welcome";

/** The list of all kinds of devices that the user can add now. */
export default class AddDevice extends View<ScreenOptions> {
  /** Aborted when another search begins or this screen is removed. */
  #search = new AbortController();

  constructor(options: ScreenOptions) {
    super(options);
    for (const source of [devicesManager, hubState, panelServicePackage]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
    this.whenRemoved(() => this.#search.abort());
  }

  /**
   * Begins the search if the user comes back from a screen where something had to be chosen first.
   */
  override async onShow(): Promise<void> {
    if (!(await waitUntil(devicesManager.isKnown, this.removal))) return;
    const { deviceType } = newDeviceChoices.attributes;
    if (deviceType && isChosen(deviceType, newDeviceChoices.attributes)) this.#add(deviceType);
  }

  override template(): Markup {
    // Before the app knows the devices, it would take each of them for a new one.
    if (!devicesManager.isKnown()) return html`${waiting()}`;
    return html`${list(
      kinds.filter(canAdd).map((kind) =>
        listRow({
          key: kind,
          picture: classIcon(iconOf(kind)),
          title: labelOf(kind),
          signs: icon("add"),
          onTap: () => this.#tap(kind),
        }),
      ),
    )}`;
  }

  #tap(kind: KindName): void {
    if (takeFirstStep(kind)) this.#add(kind);
  }

  #add(kind: string): void {
    const choices = { ...newDeviceChoices.attributes };
    newDeviceChoices.clear();
    this.#search.abort();
    this.#search = new AbortController();
    const { signal } = this.#search;
    const greet = (device: Device) => welcome(device, signal, notesOf(choices));
    if (isZwaveKind(kind)) void includeZwaveDevice(choices.PanelId, greet, signal);
    else if (kind === "ProvisionCamera") {
      // The camera was set up on screens of its own. One of their popups is still open.
      const greetCamera = (camera: Device) => {
        closePopup("AddIpCameraManagerPopup");
        greet(camera);
      };
      watchForNewDevice(searchNewDevice(typeOf(kind)), greetCamera, signal);
    } else void learnDevice(kind, choices, greet, signal);
  }
}

/** Whether the user has made all choices that the search needs. */
function isChosen(kind: string, choices: Partial<NewDeviceChoices>): boolean {
  const isDone = addingOf(kind).first?.isDone;
  return isDone ? isDone(choices) : Boolean(choices.PanelId);
}

/** Returns how a universal transmitter is wired. This is stored with the device. */
function notesOf({ utSettingsAccepted, ...choices }: Partial<NewDeviceChoices>) {
  if (!utSettingsAccepted) return undefined;
  const { isNormallyOpen, isPulseDevice, utDeviceType } = choices;
  return { isNormallyOpen, isPulseDevice, utDeviceType };
}
