/*
 * Lists one user's tags as links to their pages, or a notice if there are none. The list is drawn
 * again when devices change, and a tap first passes through openTag, which holds the link back
 * while the user's draft has unsaved edits.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { deviceFace } from "@/common/device_face";
import { emptyList, listRow, recordList } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { devicesManager } from "@/services/devices/devices_manager";
import { navigationState } from "@/services/navigation/navigation_state";
import { editedUser } from "@/services/users/edited_user";

/** The tags that belong to a user. */
export default class TagListView extends View<ScreenOptions> {
  override onShow(): void {
    editedUser.draft?.editedBy(this, { isInside: true });
    // Includes "change", unlike a mere count of tags, because the rows show each tag's name and
    // kind.
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
  }

  override template(): Markup {
    const tags = devicesManager.getUserTags(Number(this.options.params?.userId));
    if (!tags.length) {
      return html`${emptyList({ icon: "devices", title: texts.devicesSection.noDevicesFound })}`;
    }
    return html`${recordList(
      tags,
      ({ id }) => id,
      (tag) => {
        const { icon, name, kind } = deviceFace(tag);
        const address = `#tagList/${tag.id}`;
        return listRow({
          picture: icon,
          title: name,
          subtitle: kind,
          href: address,
          onTap: (event) => openTag(event, address),
        });
      },
    )}`;
  }
}

/**
 * Asks before the tag's page opens. It isn't a sub-screen of the user's form, so unsaved edits of
 * the user would be lost.
 */
function openTag(event: Event, address: string): void {
  // Without a draft or without changes the link simply works by itself.
  if (!editedUser.draft?.isChanged) return;
  // The link must be stopped before the question, or the page would change at once. The callback
  // then opens the same address.
  event.preventDefault();
  navigationState.checkIfCanNavigate(() => {
    location.hash = address;
  });
}
