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

/** Everything that the user may add to the hub now. */
export default class AddDevice extends View<ScreenOptions> {
  /** Ends what is left of one search when the next begins. */
  #search = new AbortController();

  constructor(options: ScreenOptions) {
    super(options);
    for (const source of [devicesManager, hubState, panelServicePackage]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
    this.whenRemoved(() => this.#search.abort());
  }

  /** The screens on the way to a device lead back here, with what was chosen on them. */
  override async onShow(): Promise<void> {
    if (!(await waitUntil(devicesManager.isKnown, this.removal))) return;
    const { deviceType } = newDeviceChoices.attributes;
    if (deviceType && isChosen(deviceType, newDeviceChoices.attributes)) this.#add(deviceType);
  }

  override template(): Markup {
    // Till then every device would look new.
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
      // Its own screens have set it up, and one of their popups waits with us.
      const greetCamera = (camera: Device) => {
        closePopup("AddIpCameraManagerPopup");
        greet(camera);
      };
      watchForNewDevice(searchNewDevice(typeOf(kind)), greetCamera, signal);
    } else void learnDevice(kind, choices, greet, signal);
  }
}

/** Whether the last screen before the search was left with a choice. */
function isChosen(kind: string, choices: Partial<NewDeviceChoices>): boolean {
  const isDone = addingOf(kind).first?.isDone;
  return isDone ? isDone(choices) : Boolean(choices.PanelId);
}

/** How a universal transmitter is wired. */
function notesOf({ utSettingsAccepted, ...choices }: Partial<NewDeviceChoices>) {
  if (!utSettingsAccepted) return undefined;
  const { isNormallyOpen, isPulseDevice, utDeviceType } = choices;
  return { isNormallyOpen, isPulseDevice, utDeviceType };
}
