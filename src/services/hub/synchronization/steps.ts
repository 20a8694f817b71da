/*
 * Turns the synchronisation statuses of a hub and its repeaters into bus messages about progress
 * and errors. For each status, `follow` picks one current step and compares it with the step
 * remembered for that panel, so that a repeated status publishes nothing. A virtual id that is
 * already taken goes its own way, past this comparison.
 */
import type Backbone from "backbone";
import { attemptEach } from "@/base/attempt";
import { PubSubService } from "@/base/bus";
import { codes } from "@/codes";
import { sameId } from "@/lib/ids";
import { hubState } from "@/services/hub/panel_state";
import type { DeviceRecord } from "@/wire/devices";
import type { SynchronizationStatus, SynchronizationStep } from "@/wire/polling";
import type { Id } from "@/wire/reply";
import { type Devices, getRepeaters, securityTypes, stateOf } from "./repeaters";

/** The present step of a hub or repeater. */
interface CurrentStep extends SynchronizationStep {
  panelId: number;
}

export interface SyncMessage {
  status: CurrentStep;
  allStatuses: SynchronizationStatus[];
}

declare module "@/base/bus" {
  interface Topics {
    "PanelsSynchronizationService:newSyncStatus": SyncMessage;
    "PanelsSynchronizationService:panelSyncError": SyncMessage;
    "PanelsSynchronizationService:VirtualDeviceIdAlreadyTakenError": {
      device: Backbone.Model<Partial<DeviceRecord>>;
    };
  }
}

/** The id that a new repeater gets among its hub's security devices. */
const virtualDeviceId = 55;

/** Returns the step that ended last, or the software update if one is under way. */
export function findCurrentStep(status: SynchronizationStatus): CurrentStep | undefined {
  let current: SynchronizationStep | undefined;
  for (const step of status.synchronizationSteps) {
    const end = step.endSynchronizationTime;
    // The first step needs an end time or an error to count. With the ends 10, 30 and 20, the
    // second step wins. A failed step without an end time gives way only to a running firmware
    // step, since `isLater` needs both ends.
    const isFirst = !current && (end || step.lastErrorCode);
    const isLater = current?.endSynchronizationTime && end && end > current.endSynchronizationTime;
    const isUpdating =
      isFirmware(step) && step.startSynchronizationTime && !end && !step.isSynchronized;
    if (isFirst || isLater || isUpdating) current = step;
  }
  // The copy leaves the received step as it is. If no step has ended, failed or begun a firmware
  // update, the result is `undefined`.
  return current && { ...current, panelId: status.panelId };
}

function isFirmware({ synchronizationType }: SynchronizationStep): boolean {
  return synchronizationType === "Firmware";
}

/** Publishes each new step while a hub or a repeater is being configured. */
export class SynchronizationSteps {
  /**
   * The keys are strings because a `Map` would tell the id 7 from "7".
   */
  #steps = new Map<string, CurrentStep>();

  get(panelId: Id): CurrentStep | undefined {
    return this.#steps.get(String(panelId));
  }

  clear(): void {
    // Afterwards each panel's current step counts as new and is published again.
    this.#steps.clear();
  }

  follow(allStatuses: SynchronizationStatus[], devices: Devices | undefined): void {
    attemptEach(allStatuses, (each) => {
      const status = findCurrentStep(each);
      if (!status) return;
      // This message is published on each call while the error lasts and the device is found,
      // since nothing is remembered for it.
      if (isVirtualDeviceIdTaken(each)) {
        const device = devices?.getDeviceOfGroupById(securityTypes, virtualDeviceId);
        if (device) {
          PubSubService.publish("PanelsSynchronizationService:VirtualDeviceIdAlreadyTakenError", {
            device,
          });
        }
      } else this.#compare({ status, allStatuses }, devices);
    });
  }

  #compare(message: SyncMessage, devices: Devices | undefined): void {
    const { status } = message;
    const { panelId, synchronizationType, lastErrorCode } = status;
    const before = this.get(panelId);
    const isSameError = before?.lastErrorCode === lastErrorCode;
    // Only type and error count: a new end time alone isn't news.
    if (isSameError && before?.synchronizationType === synchronizationType) return;
    // Stored before publishing, so that a subscriber that calls `get` finds the new step.
    this.#steps.set(String(panelId), status);
    // If a step goes from error 0 to 7, that is an error message. If the next type still has 7, it
    // is published as a new status.
    if (lastErrorCode && !isSameError) {
      PubSubService.publish("PanelsSynchronizationService:panelSyncError", message);
      return;
    }
    // Any later step that isn't firmware sets the repeater's status back to false. For the hub's
    // own steps, no repeater matches.
    getRepeaters(devices)
      .find((repeater) => sameId(stateOf(repeater).PanelId, panelId))
      ?.setRsuStatus(isFirmware(status));
    PubSubService.publish("PanelsSynchronizationService:newSyncStatus", message);
  }
}

export function getStatusStepsErrorCodes({
  synchronizationSteps,
}: SynchronizationStatus): number[] {
  return synchronizationSteps.map((step) => step.lastErrorCode);
}

function isVirtualDeviceIdTaken(status: SynchronizationStatus): boolean {
  // Looks at the errors of all steps, not just the current one, and only for the hub itself.
  return (
    sameId(hubState.get("PanelId"), status.panelId) &&
    getStatusStepsErrorCodes(status).includes(codes.errors.VirtualDeviceIdAlreadyTaken)
  );
}
