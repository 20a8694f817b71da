import { getCameraEventTypeList } from "@/codes/lookups/history_events";
import { sameId } from "@/lib/ids";
import { EventList } from "@/services/history/event_list";
import { filtersService } from "@/services/history/filters_service";
import { forHub } from "@/services/session/lifetime";
import type { Id } from "@/wire/reply";

class EventsVideoManager extends EventList {
  protected override eventFilter = filtersService.get("videos");
  readonly #eventTypeList = getCameraEventTypeList();
  #pkId: Id = 0;

  /** The `PkId` of the camera whose clips are shown, or 0 for all cameras. */
  getPkId = () => this.#pkId;

  /** Changes the camera, and removes the clips of the one before. */
  setPkId(pkId: Id): void {
    if (sameId(pkId, this.#pkId)) return;
    this.#pkId = pkId;
    this.reset();
  }

  protected override conditions() {
    const isOneCamera = !sameId(this.#pkId, 0);
    return {
      eventTypeList: this.#eventTypeList,
      ...(isOneCamera && { deviceNameList: Number(this.#pkId) }),
    };
  }
}

/** The clips of the hub's cameras. */
export const eventsVideoManager = forHub(new EventsVideoManager());
