import { EventBase } from "@/base/vent";
import { getText, texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import { pollingRecord } from "@/services/polling/polling_record";
import { currentHub } from "@/services/session/data_model";
import type { Id } from "@/wire/reply";
import { hubState } from "./panel_state";

/**
 * Whether a hub or repeater is offline. For one that hasn't reported that, the state of the current
 * hub is used.
 */
export function isOffline(panelId: Id): boolean {
  const unit = hubState.getPanelStateFromPanelId(panelId);
  return unit?.IsPanelOffline ?? hubState.isPanelOffline();
}

/** Says that a hub or repeater is offline, until a poll shows that it is back. */
export function tellOffline(panelId: Id): void {
  const panelType = getText(sameId(panelId, currentHub()) ? "hub" : "SmartRepeater");
  const message = showMessage({
    title: getText(["popupCantNavigate", "title"], { panelType }),
    message: getText(["popupCantNavigate", "message"], { panelType }),
    button: texts.popupCantNavigate.button,
  });
  const listener = new EventBase();
  listener.listenTo(pollingRecord.pollingModel, "sync", () => {
    if (!isOffline(panelId)) message.close();
  });
  message.whenGone(() => listener.stopListening());
}
