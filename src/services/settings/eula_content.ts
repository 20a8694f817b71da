import { codes } from "@/codes";
import type { EulaSection } from "@/wire/account";

export interface TermsBlock {
  eulaTitle: string;
  updatedHistoryLinkTitle: string;
  /** A date. */
  updatedHistoryLinkSummary: string;
  updatedHistoryLink: string;
  eulaSummary: string;
  eulaUrl: string;
}

export interface PrivacyBlock {
  privacyTitle: string;
  privacySummary: string;
  privacyUrl: string;
}

export interface FurtherSection {
  getId: number;
  sectionIcon: string;
  title: string;
  summary: string;
  url: string;
}

export type EulaContent = [TermsBlock, PrivacyBlock, FurtherSection[]];

const { eulaSections: types } = codes;

const icons: Record<number, string> = {
  [types.GeneralTermsOfUse]: "icon-eula",
  [types.YourPrivacy]: "icon-user_privacy",
  [types.HowLongWeRetainData]: "icon-data_retain",
  [types.HowWeKeepDataSecure]: "icon-data_secure",
  [types.YourRights]: "icon-rights_personal_info",
  [types.HowChangeAndDeleteData]: "icon-edit_data",
};

/** Returns what the terms screen shows, or `undefined` if a required section is missing. */
export function buildEulaContent(received?: EulaSection[]): EulaContent | undefined {
  // The server may send null.
  const sections = received ?? [];
  const find = (type: number) => sections.find((section) => Number(section.type) === type);
  const terms = find(types.EulaSummary);
  const update = find(types.EulaLastUpdate);
  const privacy = find(types.PrivacyNoticeSummary);
  if (!terms || !update || !privacy) return undefined;
  return [
    {
      eulaTitle: terms.title,
      updatedHistoryLinkTitle: update.title,
      updatedHistoryLinkSummary: update.summary,
      updatedHistoryLink: webAddress(update.url),
      eulaSummary: terms.summary,
      eulaUrl: webAddress(terms.url),
    },
    {
      privacyTitle: privacy.title,
      privacySummary: privacy.summary,
      privacyUrl: webAddress(privacy.url),
    },
    sections
      .filter(({ type, title }) => icons[type] && title)
      .map(({ type, title, summary, url }, index) => ({
        getId: index + 1,
        sectionIcon: icons[type] ?? "",
        title,
        summary,
        url: webAddress(url),
      })),
  ];
}

/**
 * Returns a web address, or an empty text for other kinds of addresses: these could run code in
 * this app or open another app.
 */
function webAddress(url: string): string {
  return /^https?:\/\//i.test(url) ? url : "";
}
