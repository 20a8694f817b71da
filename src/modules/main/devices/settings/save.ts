import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { wait } from "@/lib/wait";
import { managedKindOf, settingsOf } from "@/modules/main/devices/kinds";
import { editedDevice } from "@/services/devices/edit/edited_device";
import { runOnHub } from "@/services/hub/hub_process";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { isDone, type RefusalTable } from "@/services/requests/refusal_table";
import type { DevicePage } from "./device_page";
import { hasCode, isTag, plainCode, storedCode, wrongLength } from "./tag_code";

/** How long the hub may take to accept a change to a tag. */
const tagTime = 30_000;

/**
 * Saves the page part by part. Returns false if a part fails: the user has been told by then, and
 * the next try saves the rest. If the device or the session is gone by now, nothing is sent.
 */
export async function saveDevice(shown: DevicePage): Promise<boolean> {
  const page = (await updateAgent.catchUp()) && tidy(shown);
  if (!page) return false;
  const saves = settingsOf(page.device).flatMap((part) => part.saves ?? []);
  for (const save of new Set([...saves, saveRecord])) {
    if (!(await save(page))) return false;
  }
  return true;
}

/**
 * Removes blanks around the name, and a code that is switched off. A code of zeros alone counts as
 * switched off. Returns the page with the device as it is by now, unless it was removed.
 */
function tidy(page: DevicePage): DevicePage | undefined {
  const present = editedDevice.getCopy(page.draft);
  if (!present) return undefined;
  const { Name = "", accessCode } = present.attributes;
  const isWithout = isTag(present) && accessCode && !hasCode({ ...page, device: present });
  page.draft.change({ Name: Name.trim(), ...(isWithout && { accessCode: "" }) });
  return { ...page, device: editedDevice.getCopy(page.draft) ?? present };
}

async function saveRecord(page: DevicePage): Promise<boolean> {
  const { device, draft } = page;
  if (isTag(device) && isTagChanged(page)) return saveTag(page);
  const outcome = await editedDevice.saveEditDeviceToServer(draft);
  if (!outcome || !isDone(outcome, refusals())) return false;
  const pending = managedKindOf(device)?.pending?.();
  if (pending) PubSubService.publish("openToast", pending);
  return true;
}

/** Whether the hub will report the tag again. It doesn't if "0000" is only replaced by "". */
function isTagChanged({ device, draft }: DevicePage): boolean {
  const { accessCode: _, ...others } = draft.edits;
  const isNewCode = plainCode(draft.get("accessCode")) !== plainCode(storedCode(device));
  return isNewCode || Object.keys(others).length > 0;
}

/**
 * Saves a tag, and waits for a poll that returns it as it was saved: only then does the hub know
 * the change. This poll may come before the reply.
 */
async function saveTag({ draft, state, ended }: DevicePage): Promise<boolean> {
  const { PkId, Name, accessCode } = draft.value;
  const find = () =>
    pollingRecord
      .getUpdatedDevices()
      .some(
        (record) =>
          record.PkId === PkId &&
          record.Name === Name &&
          (!record.accessCode || plainCode(record.accessCode) === plainCode(accessCode)),
      ) || undefined;
  const listener = new Vent();
  let isKnown: true | undefined;
  listener.listenTo(appState, "updatedDevices:completed", () => {
    isKnown ??= find();
  });
  const reply = await editedDevice.saveEditDeviceToServer(draft);
  listener.stopListening();
  if (!reply || !isDone(reply, refusals())) return false;
  if (isKnown) return true;
  const outcome = await runOnHub({ send: async () => reply, find, patience: tagTime, ended });
  // The code's switch shows again what the hub has, too.
  if (outcome.kind !== "done") state.unset("hasCode");
  if (outcome.kind === "timeUp") {
    // Shows the tag again as the hub has it.
    void updateAgent.pollAfresh();
    showMessage({ title: texts.popupErrorTitle, message: texts.errors.Timeout });
  } else if (outcome.kind === "left") {
    // The list shows the change, too, and the hub may still not carry it out.
    void wait(tagTime).then(() => updateAgent.forgetUpdateTime());
  }
  return outcome.kind === "done";
}

function refusals(): RefusalTable {
  const { popups, toastMessages } = texts.devicesSection;
  const { disarmTheSystemAndRemove: armed } = popups;
  const path = ["devicesSection", "popups", "disarmTheSystemAndRemove", "message"] as const;
  const productName = runtimeService.get("productName") ?? "";
  return {
    DuplicateDeviceName: popups.invalidDevice,
    TagAccessCodeWrongLength: wrongLength(),
    TagAccessCodeDoesntMatchPattern: popups.accessCodeNumbersError,
    TagNotOwnedByUser: popups.tagNotOwnedByUserError,
    PanelArmed: { ...armed, message: getText(path, { productName }) },
    AccessCodeExists: toastMessages.AccessCodeExists,
    Qb7AccessCodeOnlyZeros: toastMessages.Qb7AccessCodeOnlyZeros,
    WalkThroughAndEntryExitNotOnSamePanel: texts.errors.WalkThroughAndEntryExitNotOnSamePanel,
    ActionInvalidByServicePackage: {
      title: texts.roleFeatureLimitedTitle,
      message: texts.roleFeatureLimited,
      button: texts.popupClose,
    },
    InSignalStrengthTest: texts.installationTool.toasts.signalStrengthTestInProgress,
  };
}
