/*
 * Draws the info center in sections that are read afresh from shared services at every render, so
 * the view keeps no data of its own. Polls and changes in those services schedule a new drawing. A
 * tap on a note or a switch changes the shared data first, and the template then shows the result.
 * Whether a note is expanded is kept in the polling record too, so it outlives a redraw and has to
 * be reset when the view is removed.
 */
import { html, nothing } from "lit-html";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { type Content, classIcon, list, listRow, sectionHeader } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { getFormattedDateTimeByPattern } from "@/lib/util";
import { filtersService } from "@/services/history/filters_service";
import { panelSettings } from "@/services/hub/panel_settings";
import { listChannels } from "@/services/info_center/channels";
import type { TroubleRow } from "@/services/info_center/trouble_row";
import { listNotes, listTroubles, saveTroubleFilter } from "@/services/info_center/troubles";
import { deletePackageOffering } from "@/services/plan/offers";
import { panelServicePackage } from "@/services/plan/panel_service_package";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { withSpinner } from "@/services/requests/waits";
import { getNextRule } from "@/services/rules/next_rule";
import { rules } from "@/services/rules/rules";
import { getEula } from "@/services/settings/terms";
import { userManager } from "@/services/users/user_manager";
import { troubleSwitches } from "./trouble_switches";
import { troubleView } from "./trouble_view";

/** Shows what needs attention, which smart rule runs next, and how the hub is connected. */
export default class InfoCenter extends View<ScreenOptions> {
  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(updateAgent, "polling:received", this.renderSoon);
    for (const source of [pollingRecord.pollingModel, userManager, panelSettings, rules]) {
      this.listenTo(source, "change add remove reset", this.renderSoon);
    }
    this.whenRemoved(collapseNotes);
  }

  override template(): Markup {
    // Only notes get actions. The troubles further down are drawn without them, so a button there
    // is a plain link.
    const notes = listNotes().map((note) =>
      troubleView(note, {
        remove: () => removeNote(note),
        expand: () => this.#expand(note),
        open: () => void this.#showTerms(note),
      }),
    );
    const switches = troubleSwitches((status) => this.#toggleStatus(status));
    return html`${section(texts.dashboardNextSmartRule, describeNextRule())}
    ${section(texts.notes, notes)}
    ${section(
      texts.systemNotifications,
      listTroubles().map((trouble) => troubleView(trouble)),
    )}
    ${listChannels().map(({ title, rows }) => section(title, rows.map(channelRow)))}
    ${
      switches === nothing ? nothing : html`${sectionHeader(texts.notificationFilters)}${switches}`
    }`;
  }

  /**
   * Saves at once, unlike the filter screen, which waits until the user accepts and can restore
   * the earlier choice.
   */
  #toggleStatus(serialNumber: number): void {
    filtersService.get("controlerrors").toggleFilter({ serialNumber });
    saveTroubleFilter();
    this.render();
  }

  #expand({ id, isExpanded }: TroubleRow): void {
    // Without an id, the note can't be looked up in the polling record.
    if (id === undefined) return;
    pollingRecord.updateUserPackageOffering(id, { isExpanded: !isExpanded });
    this.render();
  }

  /** Loads the terms before their screen opens, since that screen needs them. */
  async #showTerms({ action }: TroubleRow): Promise<void> {
    // Taken before the await, while the user is still on this screen. During the loading they may
    // go elsewhere.
    const { goTo } = fromHere();
    const areLoaded = await withSpinner(getEula);
    if (areLoaded && action) goTo(action.href);
  }
}

/**
 * Leaves out the header too if there are no rows, so callers can pass an empty array.
 */
function section(title: string, rows: readonly Content[]): Content {
  return rows.length ? html`${sectionHeader(title)}${list(rows, title)}` : nothing;
}

/**
 * Returns one row or none, as an array, so that `section` drops the header when no rule is due.
 */
function describeNextRule(): Content[] {
  const next = getNextRule(rules.models);
  if (!next) return [];
  const { dateAndTime } = codes.dateTimePatternTypes;
  // The next rule is shown even if the package doesn't allow the rules screen. The row is then
  // marked as `still`.
  const isOpen = panelServicePackage.isActionAllowed("ShowRules");
  return [
    listRow({
      icon: "rules",
      title: next.rule.get("name"),
      subtitle: getFormattedDateTimeByPattern(next.start, dateAndTime),
      href: "#rules",
      still: !isOpen,
    }),
  ];
}

/**
 * The type is taken from what `listChannels` returns, so the two can't drift apart.
 */
function channelRow(channel: ReturnType<typeof listChannels>[number]["rows"][number]): Content {
  const { icon, label, tagline, status } = channel;
  return listRow({
    still: true,
    picture: classIcon(icon),
    title: label,
    subtitle: tagline,
    value: status,
  });
}

/**
 * The local record changes first and the deletion isn't awaited, so the note doesn't have to wait
 * for an answer.
 */
function removeNote({ id }: TroubleRow): void {
  if (id === undefined) return;
  pollingRecord.removeUserPackageOffering(id);
  void deletePackageOffering(id);
}

/** Collapses all notes, so that they are short at the next visit. */
function collapseNotes(): void {
  for (const { id } of pollingRecord.pollingModel.get("userPackageOffering") ?? []) {
    pollingRecord.updateUserPackageOffering(id, { isExpanded: false });
  }
}
