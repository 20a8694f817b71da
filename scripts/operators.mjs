// Writes src/lib/operators.json from the serviceproviders.xml of the public-domain package
// mobile-broadband-provider-info:  node scripts/operators.mjs path/to/serviceproviders.xml
import { readFileSync, writeFileSync } from "node:fs";
import { Window } from "happy-dom";

/**
 * The keys become the country names in the written file, in this order. The values are the codes
 * by which the countries are found in the XML, and by which `unlisted` and `corrected` are looked
 * up.
 */
const countries = {
  Greece: "gr",
  Netherlands: "nl",
  Belgium: "be",
  France: "fr",
  Spain: "es",
  Hungary: "hu",
  Croatia: "hr",
  Italy: "it",
  Romania: "ro",
  Switzerland: "ch",
  "Czech Republic": "cz",
  Slovakia: "sk",
  Austria: "at",
  "United Kingdom": "gb",
  Denmark: "dk",
  Sweden: "se",
  Norway: "no",
  Finland: "fi",
  Estonia: "ee",
  RUSSIA: "ru",
  Ukraine: "ua",
  Poland: "pl",
  Germany: "de",
  Portugal: "pt",
  Luxembourg: "lu",
  Ireland: "ie",
  Iceland: "is",
  Albania: "al",
  Bulgaria: "bg",
  Turkey: "tr",
  Slovenia: "si",
  Canada: "ca",
  USA: "us",
  Mexico: "mx",
  Jamaica: "jm",
  "Dominican Republic": "do",
  India: "in",
  Israel: "il",
  Japan: "jp",
  "HONG KONG": "hk",
  China: "cn",
  Taiwan: "tw",
  Australia: "au",
  Thailand: "th",
  Singapore: "sg",
  "New Zealand": "nz",
  Egypt: "eg",
  Nigeria: "ng",
  Kenya: "ke",
  Swaziland: "sz",
  "South Africa": "za",
  "Costa Rica": "cr",
  Brazil: "br",
  Chile: "cl",
  Philippine: "ph",
  Bolivia: "bo",
  Peru: "pe",
  Vietnam: "vn",
  Colombia: "co",
};

// The package lacks Bolivia, so users of these operators type the access point themselves.
const unlisted = { bo: { Entel: {}, Tigo: {}, Viva: {} } };

// Entries of the package that are outdated, or whose access point doesn't lead to the internet.
const corrected = {
  nl: { "KPN NL": { APN: "internet" } },
  be: { "Telenet Mobile": { APN: "telenetwap.be" } },
  ro: { Vodafone: { APN: "live.vodafone.com", User_name: "live", Password: "vodafone" } },
  at: { Bob: { APN: "bob.at", User_name: "data@bob.at", Password: "ppp" } },
  de: { "Bild Mobil": { APN: "web.vodafone.de" } },
  lu: { Tango: { APN: "internet" } },
  tr: { Vodafone: { APN: "internet", User_name: "vodafone", Password: "vodafone" } },
  ca: { Rogers: { APN: "ltemobile.apn" } },
  us: { Verizon: { APN: "vzwinternet" } },
  in: { MTNL: { APN: "mtnl.net", User_name: "mtnl", Password: "mtnl123" } },
  jp: { NTTdocomo: { APN: "spmode.ne.jp" } },
  nz: { Vodafone: { APN: "vodafone" } },
  ng: {
    "Airtel NG": { APN: "internet.ng.airtel.com", User_name: "internet", Password: "internet" },
  },
  pe: { Claro: { APN: "claro.pe", User_name: "claro", Password: "claro" } },
};

/**
 * Sorts by position: postpaid is 0, an access point without a plan 1, and prepaid 2. A plan that
 * isn't listed gets -1 and so comes first.
 */
const planOrder = ["postpaid", undefined, "prepaid"];

/**
 * Looks at direct children only, so the name of a provider isn't mixed up with the names of the
 * access points inside it.
 */
const children = (element, tag) => [...element.children].filter((child) => child.tagName === tag);
/**
 * Gives undefined if the tag is missing. `JSON.stringify` then leaves the field out, so an
 * operator without a user name has no User_name in the file.
 */
const text = (element, tag) => children(element, tag)[0]?.textContent.trim();
const type = (element, tag) => children(element, tag)[0]?.getAttribute("type");

/**
 * Returns the provider's preferred access point for the internet, or undefined if it has none.
 * Those of the same plan keep their order in the XML, since sorting is stable.
 */
function internetAccess(provider) {
  return children(provider, "gsm")
    .flatMap((gsm) => children(gsm, "apn"))
    .filter((apn) => type(apn, "usage")?.includes("internet"))
    .sort((a, b) => planOrder.indexOf(type(a, "plan")) - planOrder.indexOf(type(b, "plan")))[0];
}

function operatorsOf(country) {
  const providers = children(country, "provider");
  // Taken from all providers, including those skipped below, so that the indexes match and each
  // name that occurs twice is noticed.
  const names = providers.map((provider) => text(provider, "name"));
  const operators = {};
  for (const [index, provider] of providers.entries()) {
    const apn = internetAccess(provider);
    if (!apn) continue;
    const name = names[index];
    const isShared = names.filter((other) => other === name).length > 1;
    // Two providers of the same name would overwrite each other, so each of them goes by the name
    // of its access point instead.
    operators[isShared ? text(apn, "name") : name] = {
      APN: apn.getAttribute("value"),
      User_name: text(apn, "username"),
      Password: text(apn, "password"),
    };
  }
  return operators;
}

const xml = readFileSync(process.argv[2], "utf8").replace(/<!DOCTYPE[^>]*>/, "");
const { documentElement } = new new Window().DOMParser().parseFromString(xml, "text/xml");
const byCode = new Map(
  children(documentElement, "country").map((country) => [country.getAttribute("code"), country]),
);
/**
 * A country in `unlisted` is never looked up in the XML. Any other code has to occur there, or
 * `operatorsOf` fails on undefined. A correction replaces the operator's whole entry: "KPN NL"
 * keeps only its new APN, without a user name or password from the package. Countries without
 * corrections spread undefined, which adds nothing.
 */
const table = Object.fromEntries(
  Object.entries(countries).map(([name, code]) => [
    name,
    unlisted[code] ?? { ...operatorsOf(byCode.get(code)), ...corrected[code] },
  ]),
);
writeFileSync(
  new URL("../src/lib/operators.json", import.meta.url),
  `${JSON.stringify(table, null, 2)}\n`,
);
