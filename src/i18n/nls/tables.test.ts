/*
 * Compares every language's table with the English one and collects all faults before it fails, so
 * that one run shows them together. Both sides are flattened to dotted paths, and each translated
 * text is checked against the English text at the same path. A language may leave texts out, since
 * English shows through, but the texts in `atHome` must be its own. The last checks look at the
 * combined result, where texts with different meanings mustn't coincide.
 */
import { expect, test } from "vitest";
import type { Entry, Section } from "@/i18n/overlay";
import { fontIcons } from "./fontIcons";
import { translations as english } from "./root/translations";

/**
 * The pattern takes folders with a hyphen, such as `ja-JP`, which leaves out `root`. A new
 * language folder is tested without being registered here. Because of `eager`, the modules are
 * loaded before `test.each` needs their names.
 */
const tables = import.meta.glob<{ translations: Section }>("./*-*/translations.ts", {
  eager: true,
});

/**
 * Each level adds its key and a dot to the path, so `users: { master: "…" }` gives `users.master`.
 */
const textsIn = (section: Section, path = ""): [string, string][] =>
  Object.entries(section).flatMap(([key, entry]: [string, Entry]) =>
    typeof entry === "object" ? textsIn(entry, `${path}${key}.`) : [[path + key, String(entry)]],
  );

const englishTexts = new Map(textsIn(english));

/** Some languages also name device types that English leaves out. */
const isExtra = (path: string) => path in fontIcons.DevicesFonts;

/**
 * Sorting lets a translation put its placeholders in another order, while a missing or repeated
 * one still shows. `<br/>` and `</br>` count as `<br>`.
 */
const parts = (text: string, pattern: RegExp) =>
  (text.match(pattern) ?? []).map((part) => part.replace(/^<\/?br\/?>$/, "<br>")).sort();

/**
 * The lazy match takes whatever stands between the double braces, so a name with a blank or a
 * foreign letter is compared too and not overlooked.
 */
const placeholders = /\{\{.*?\}\}|\{\d\}/g;
/**
 * Character entities such as `&nbsp;` are counted together with the tags.
 */
const tags = /<[^>]*>|&#?\w+;/g;

/** This text is shown in bold, with the error's code below it. */
const framed = "ipCameraManagerSection.popups.IpCameraFailed.message";

/** Words with letters from two alphabets look right, but can't be read aloud or searched for. */
const mixed =
  /\p{Script=Latin}[\p{Script=Cyrillic}\p{Script=Greek}]|[\p{Script=Cyrillic}\p{Script=Greek}]\p{Script=Latin}/u;

/**
 * Pairs of paths whose texts must differ, or the user couldn't tell two states or buttons apart. A
 * pair with both paths unknown also fails, since `undefined` equals `undefined`; a renamed key
 * must be renamed here.
 */
const opposites = [
  ["on", "off"],
  ["turnOn", "turnOff"],
  ["open", "closed"],
  ["locked", "unlocked"],
  ["LOCK", "UNLOCK"],
  ["popupYes", "popupNo"],
  ["popupOk", "popupCancel"],
  ["standby", "awayStatus"],
  ["standbyButton", "awayButton"],
  ["standbyButton", "standby"],
  ["awayButton", "awayStatus"],
  ["dayButton", "dayStatus"],
  ["nightButton", "nightStatus"],
  ["dayButton", "nightButton"],
  ["dayStatus", "nightStatus"],
  ["dayStatus", "awayStatus"],
  ["HIGHER", "LOWER"],
  ["users.master", "users.standard"],
  ["users.standard", "users.guard"],
  ["serviceMode.serviceModeExtendTime", "serviceMode.serviceModeEndTime"],
];

/** Texts that begin with a maker's name or a number. */
const beginsOtherwise = /^packageV|durationText$/;

/** Texts of the home screen: the state of the house, alarms and the buttons. */
const atHome = [
  "standby dayStatus nightStatus awayStatus delayArmed exitDelayPopupTitle exitDelayPopupSec",
  "partiallyDisarm panelOfflineNew panelOfflineText offline serviceMode.serviceModeTitle",
  "serviceMode.toasts.startServiceModeArmed intrusion panic_sos_alert flood smoke safety detection",
  "other play-sirens panic broken-glass alarms.ALERT alarms.DETECTION alarms.FIRE alarms.EVENT",
  "dayButton nightButton awayButton standbyButton call dismiss popupFailedArmTitle popupForceArm",
  "fastResponse.fastResponseButtonText fastResponse.unitRequestedMessage",
  "fastResponse.popups.confirmationDialog.message mainFooterSmartHome mainFooterFavorites",
].flatMap((line) => line.split(" "));

/**
 * The first letter of a line decides its direction, so a Hebrew text mustn't begin with a name or a
 * Latin word.
 */
const startsInHebrew = (text: string) =>
  !/\p{Script=Hebrew}/u.test(text) || /^[^\p{L}{]*\p{Script=Hebrew}/u.test(text);

const days = "monday tuesday wednesday thursday friday saturday sunday".split(" ");

// Makes one test per language, named after the path of its table.
test.each(Object.entries(tables))(
  "%s translates the home screen, and keeps the placeholders and markup of English texts",
  (file, { translations }) => {
    const own = textsIn(translations);
    const faults = own.flatMap(([path, text]) => {
      const root = englishTexts.get(path);
      // A path that English lacks is a fault unless it names a device type with a font icon.
      // Either way there is no text to compare with, so the other checks are skipped.
      if (root === undefined) return isExtra(path) ? [] : [`${path}: English has no such text`];
      // Japanese texts are compared with an empty text, so they mustn't begin or end with a blank
      // even where the English text does.
      const hasBlanks = file.includes("ja-JP") ? "" : root;
      // Each check pairs the name of a fault with whether the text is good. Tags and placeholders
      // are removed before the alphabets are compared, because their Latin letters may touch
      // Cyrillic or Greek ones.
      const checks: [string, boolean][] = [
        ["placeholders", String(parts(text, placeholders)) === String(parts(root, placeholders))],
        ["tags", path === framed || String(parts(text, tags)) === String(parts(root, tags))],
        ["blank before", /^\s/.test(text) === /^\s/.test(hasBlanks)],
        ["blank behind", /\s$/.test(text) === /\s$/.test(hasBlanks)],
        ["alphabets", !mixed.test(text.replace(tags, "").replace(placeholders, ""))],
        ["empty", text.trim() !== ""],
        ["order", beginsOtherwise.test(path) || startsInHebrew(text.replace(tags, ""))],
      ];
      return checks.filter(([, isGood]) => !isGood).map(([name]) => `${path}: ${name}: ${text}`);
    });
    expect(faults).toEqual([]);
    const isOwn = (path: string) => own.some(([known]) => known === path);
    // Looks at the language's own texts only; with the English ones included, a missing
    // translation would go unnoticed.
    expect(atHome.filter((path) => !isOwn(path))).toEqual([]);

    // For a path in both lists the later entry wins, so the language's text replaces the English
    // one. This catches a translated text that equals an English fallback.
    const shown = new Map([...englishTexts, ...own]);
    const same = opposites.filter(([a = "", b = ""]) => shown.get(a) === shown.get(b));
    expect(same).toEqual([]);
    // Three letters must be enough to tell the days apart: "Tue" and "Thu" are, but two days that
    // both begin with "Tu" and the same third letter would leave six entries in the set.
    const shortDays = days.map((day) => shown.get(day)?.slice(0, 3));
    expect(new Set(shortDays).size, String(shortDays)).toBe(7);
  },
);
