import { codes } from "@/codes";
import { texts } from "@/i18n/manager";
import { openPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { deviceRequestManager } from "@/services/devices/commands/device_request_manager";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import { ModifiableZwaveDevice } from "@/services/devices/kinds/modifiable_zwave_device";
import { installationToolService } from "@/services/installation/installation_tool_service";
import { explain } from "@/services/requests/explanations";
import { isAccepted, type Outcome } from "@/services/requests/sync";
import { tellUnexplained } from "@/services/requests/unexplained";
import { withSpinner } from "@/services/requests/waits";
import type { Reply } from "@/wire/reply";
import type { Naming } from "./add_device_success_popup";
import { nameKeyFob } from "./key_fob_name";

/** One that has just joined. */
export interface NewDevice {
  device: Device;
  /** What it is called, or will be once it is set up. */
  name: string;
  /** Gives how the name was taken, where the app has chosen it. */
  setUp: Promise<Outcome<Reply> | undefined>;
}

/** Sends what needs no answer from the user, who may be called away before there is one. */
export function setUpNewDevice(device: Device): NewDevice {
  const { Type, Name = "" } = device.attributes;
  if (Type === codes.deviceTypes.KeyFob) {
    const name = findKeyFobName(device);
    return { device, name, setUp: deviceRequestManager.renameDevice(device, name) };
  }
  return { device, name: Name, setUp: sendDefaults(device) };
}

async function sendDefaults(device: Device): Promise<undefined> {
  const defaults = device instanceof ModifiableZwaveDevice && device.getDefaultSettings();
  if (defaults) tellUnexplained(await deviceRequestManager.modifyDeviceData(device, defaults));
}

function findKeyFobName(keyFob: Device): string {
  const { userName, Id = 0 } = keyFob.attributes;
  const isTaken = (name: string) => devicesManager.some((device) => device.get("Name") === name);
  return nameKeyFob(userName ?? "", Number(Id), isTaken);
}

/** Saves what the user said of a new device, and leads on. */
export async function saveNewDevice(
  found: NewDevice,
  naming: Naming,
  ended: AbortSignal,
): Promise<void> {
  const { goTo } = fromHere();
  const outcome = await withSpinner(() => save(found, naming));
  if (!outcome) {
    goTo("#controls");
    return;
  }
  const page = `#controls/device/${encodeURIComponent(found.device.id)}`;
  if (outcome.kind !== "reply" || ended.aborted) return;
  if (outcome.reply.Response === codes.errors.DuplicateDeviceName) {
    goTo(page);
    explain(outcome, texts.devicesSection.popups.invalidDevice);
    return;
  }
  tellUnexplained(outcome);
  if (naming.buttonClicked === texts.devicesSection.popups.configure) goTo(page);
  else if (installationToolService.isInInstallationMode()) openPopup("installationToolDashboard");
  else goTo("#controls");
}

/** Gives nothing when the device has gone again. */
async function save(
  { device: found, setUp }: NewDevice,
  { deviceName, isOutdoor }: Naming,
): Promise<Outcome<Reply> | undefined> {
  const named = await setUp;
  // Polls may have brought another model of it, or somebody has removed it meanwhile.
  const device = devicesManager.getDeviceByPkId(found.id);
  if (!device) return undefined;
  // A name that wasn't taken is sent again: now somebody reads why.
  if (named && isAccepted(named)) return named;
  if (isOutdoor === undefined) return deviceRequestManager.renameDevice(device, deviceName);
  const changes = { Name: deviceName, isOutdoorMode: isOutdoor };
  const saved = await deviceRequestManager.setDeviceData({ ...device.attributes, ...changes });
  if (isAccepted(saved)) device.set(changes);
  return saved;
}
