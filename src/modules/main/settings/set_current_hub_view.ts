/*
 * Shows the hubs that hubsService holds and turns a tap into a change of hub. Its "sync" and
 * "reset" events redraw the rows, and each time the screen is shown, fresh data is requested. One
 * ListEditing object keeps the editing state: the rows take their slots from it, and each render
 * tells it whether there is something to edit. Leaving a hub goes through the server and ends with
 * a new load, so no row is taken out by hand.
 */
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { ListEditing } from "@/common/list_editing";
import { listRow, recordList, waiting } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import type { ScreenOptions } from "@/lib/screen_router";
import { hubsService } from "@/services/hub/hubs_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { explain } from "@/services/requests/explanations";
import { tellUnexplained } from "@/services/requests/unexplained";
import { withSpinner } from "@/services/requests/waits";
import { generalService } from "@/services/settings/general_service";
import type { HubEntry } from "@/wire/hubs";
import type { Id } from "@/wire/reply";

/**
 * The account's hubs. A tap goes to another hub. While the list is being edited, the user can leave
 * hubs.
 */
export default class SetCurrentHub extends View<ScreenOptions> {
  readonly #editing = new ListEditing(this, { icon: "icon-ic_trash trash-icon" });

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(hubsService, "sync reset", this.renderSoon);
  }

  override onShow(): void {
    void hubsService.recoverData();
  }

  override template(): Markup {
    const hubs: HubEntry[] = hubsService.toJSON();
    // The list is loaded again until it has arrived.
    if (!hubs.length) return waiting();
    return recordList(
      hubs,
      ({ Id }) => Id,
      (hub) => this.#row(hub),
      texts.places.myPlacesScreenTitle,
    );
  }

  override onRender(): void {
    this.#editing.follow(hubsService.length > 0);
  }

  #row({ Id, PanelId, Name }: HubEntry) {
    const isCurrent = sameId(PanelId, panelSettings.getCurrentPanelId());
    return listRow({
      title: isCurrent ? `${Name} ${texts.monitoredHub}` : Name,
      current: isCurrent,
      still: this.#editing.isOn,
      // The current hub is already open, so a tap on it just goes back instead of changing the
      // hub.
      onTap: () => (isCurrent ? goBack() : hubsService.changeHub(PanelId, Name)),
      ...this.#editing.slots({ key: Id, name: Name, remove: () => void this.#leaveHub(PanelId) }),
    });
  }

  async #leaveHub(panelId: Id): Promise<void> {
    const outcome = await withSpinner(() => generalService.RemovePanel(panelId));
    // Without a reply the list is neither changed nor loaded again.
    if (outcome.kind !== "reply") return;
    // This refusal has a text of its own and ends here. Other replies go on to the general message
    // and the reload below.
    if (outcome.reply.Response === codes.errors.FailedRemoveUser) {
      explain(outcome, texts.places.popups.removePanelFail);
      return;
    }
    tellUnexplained(outcome);
    await hubsService.recoverData();
  }
}

const goBack = () => PubSubService.publish("routeBack");
