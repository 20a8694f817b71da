/*
 * Draws a screen on which the user narrows a list of events to a period and to some devices, and
 * leaves it by clearing, cancelling or accepting. A subclass supplies the subject, the devices and
 * the rows' wording. Switches change the shared filter at once, so cancelling has to go back to
 * the filter's snapshot, while accepting takes a new one. Clearing and accepting also reset the
 * events before the way leads up to the list's address.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { deviceFace } from "@/common/device_face";
import { button, controlRow, list, listRow, recordList, sectionHeader } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import type { Device } from "@/services/devices/device";
import { devicesManager } from "@/services/devices/devices_manager";
import type { DeviceFilter } from "@/services/history/device_filter";
import type { EventList } from "@/services/history/event_list";
import { navigationState } from "@/services/navigation/navigation_state";
import { editFilter } from "./filter_edit";

const { dateOnly } = codes.dateTimePatternTypes;

interface Subject {
  filter: DeviceFilter;
  /**
   * The list of events that the filter is for. It is emptied when the filter has changed, and then
   * loaded again.
   */
  events: EventList;
  /** The address of the screen with that list. */
  address: string;
}

/** Filters a list of events by days and devices. */
export abstract class DeviceFilterScreen extends View<ScreenOptions> {
  /**
   * Runs right after `super()`, before a subclass's own fields are set, so `describe` can't use
   * those.
   */
  protected readonly subject = this.describe();

  constructor(options: ScreenOptions) {
    super(options);
    const { filter } = this.subject;
    editFilter(this, filter);
    this.listenTo(filter, "reset", this.renderSoon);
    this.listenTo(devicesManager, "change add remove reset", this.renderSoon);
  }

  protected abstract describe(): Subject;
  /**
   * Asked anew at each drawing, like `isOn`, so both have to answer from the present state.
   */
  protected abstract devices(): Device[];
  protected abstract isOn(device: Device): boolean;
  /** The title and the subtitle of a device's row. */
  protected abstract lines(face: { name: string; kind: string }): [string, string];

  override template(): Markup {
    const { filter } = this.subject;
    const days = [filter.getDate("fromDate", dateOnly), filter.getDate("toDate", dateOnly)];
    return html`${button(texts.clearFilters, {
      kind: "secondary",
      wide: true,
      onTap: () => this.#clear(),
    })}
    <div class="filter-date">
      ${list([listRow({ title: `${texts.date}:`, value: days.join(" - "), href: "#datepicker" })])}
    </div>
    ${sectionHeader(`${texts.menuDevices}:`)}
    ${recordList(
      this.devices(),
      ({ id }) => id,
      (device) => this.#row(device),
      texts.menuDevices,
    )}
    <div class="btn-container-bottom">
      ${button(texts.cancel, { kind: "secondary", onTap: () => this.#cancel() })}
      ${button(texts.globalBtnAccept, { onTap: () => this.#accept() })}
    </div>`;
  }

  #row(device: Device) {
    const face = deviceFace(device);
    const [title, subtitle] = this.lines(face);
    return controlRow({
      control: "switch",
      picture: face.icon,
      title,
      subtitle,
      checked: this.isOn(device),
      onChange: () => this.#toggle(device),
    });
  }

  #toggle({ attributes }: Device): void {
    // A missing serial number becomes an empty text, whereas the other three values are passed on
    // even if undefined.
    const { serialNumber = "", Id: id, Type: type, PkId: pkId } = attributes;
    this.subject.filter.toggleFilter({ serialNumber, id, type, pkId });
  }

  #clear(): void {
    this.subject.filter.clearFilter();
    this.subject.events.reset();
    this.#leave();
  }

  #cancel(): void {
    // The events aren't reset here, since the list goes on with the filter it had before.
    this.subject.filter.restoreSnapshot();
    this.#leave();
  }

  #accept(): void {
    // Has to come before leaving: the end of the stay that `editFilter` began restores the
    // snapshot, and an older one would undo the accepted choice.
    this.subject.filter.takeSnapshot();
    this.subject.filter.setFilterEnabled();
    this.subject.events.reset();
    this.#leave();
  }

  #leave(): void {
    navigationState.goUp(this.subject.address);
  }
}
