/*
 * Checks the rows of the info center without a hub or a page: plain records go into
 * `describeTrouble` and `describeChannels`, and the result is compared with the texts, icons and
 * links that a user would get. Two small builders supply the device types, so that each case names
 * only what matters to it.
 */
import { expect, test } from "vitest";
import { codes } from "@/codes";
import { describeChannels } from "./channels";
import { describeTrouble, type Trouble, type TroubleRow } from "./trouble_row";

const { MagneticContact, SmartRepeater } = codes.deviceTypes;

const contact = (troubles: Trouble): Trouble => ({ Type: MagneticContact, ...troubles });
/**
 * By default the extender runs on its battery, since a low or critical level is a trouble only
 * without mains power. `more` comes last and can override anything.
 */
const repeater = (PanelBatteryLevel: number, IsMainPowerConnected = false, more: Trouble = {}) =>
  ({
    Type: SmartRepeater,
    panelState: { PanelBatteryLevel, IsMainPowerConnected },
    ...more,
  }) as Trouble;

// Each case has a name, a trouble and the part of the row that it is about. The numeric error
// codes are those of the notices, while a plan carries its finished text as the code.
test.each<[string, Trouble, Partial<TroubleRow>]>([
  [
    "a device with every trouble",
    contact({ hasSupervisionFault: true, hasLowBattery: true, isTampered: true }),
    {
      tagline: "Connection lost, Critical battery, is Tampered",
      isRed: true,
      icon: "icon-ic_door_window_sensor",
      signs: ["icon-ic_lost_connection", "icon-ic_tamper red_icon", "icon-ic_empty red_icon"],
    },
  ],
  [
    "a tampered device",
    contact({ isTampered: true }),
    { tagline: "is Tampered", isRed: false, signs: ["icon-ic_tamper red_icon"] },
  ],
  [
    "an extender with a low battery",
    repeater(2),
    { tagline: "Low battery", isRed: true, signs: ["icon-percent_hub_subicon red_icon"] },
  ],
  [
    "an extender with a critical battery",
    repeater(1),
    { tagline: "Critical battery", isRed: true, signs: ["icon-empty_hub"] },
  ],
  ["an extender without a battery", repeater(0, true), { tagline: "Missing battery", isRed: true }],
  [
    "an extender that has lost its connection",
    repeater(0, false, { hasSupervisionFault: true }),
    { tagline: "Connection lost", isRed: true, signs: ["icon-ic_lost_connection"] },
  ],
  [
    "a tampered extender, but not its critical battery while it has mains power",
    repeater(1, true, { isTampered: true }),
    { tagline: "is Tampered", isRed: false },
  ],
  [
    "a hub that isn't synchronized yet",
    { Type: 0, panelSyncError: true, Name: "Home" },
    { title: "Home", icon: "icon-ic_hub", tagline: "Pending sync", isRed: true },
  ],
  [
    "a missing SIM card",
    { Type: 999, connectionError: true, backupChannelError: true, errorCode: 3 },
    {
      icon: "icon-ic_sim",
      signs: ["icon-ic_3G"],
      tagline: "The SIM-card is not available.",
      isRed: false,
    },
  ],
  [
    "a backup link with a bad reception",
    { Type: 999, connectionError: true, backupChannelError: true, errorCode: 6 },
    { tagline: "The cellular signal strength is low.", isRed: false },
  ],
  [
    "a plan that ends soon",
    {
      servicePackageExpiration: true,
      periodDays: 5,
      emphasizeText: true,
      errorCode: "5 days remaining",
    },
    {
      tagline: "5 days remaining",
      isRed: true,
      signs: ["icon-ic_add green_icon"],
      action: { label: "Renew", href: "#servicePackage" },
    },
  ],
  [
    "a plan that has ended",
    { servicePackageExpiration: true, periodDays: 0, errorCode: "Expired" },
    {
      signs: ["icon-ic_remove red_icon"],
      action: { label: "Reactivate", href: "#servicePackage" },
    },
  ],
  [
    "a new plan on offer",
    { id: 4, errorCode: 10, body: "Half price", sentTime: "2026-05-02T23:30:00Z" },
    { id: 4, tagline: "Half price", date: "05/02/2026, 11:30 PM", action: undefined },
  ],
  [
    "new terms",
    { errorCode: 11, buttonText: "Read", sentTime: "2026-05-02T23:30:00Z" },
    {
      tagline: "",
      date: "05/02/2026",
      action: { label: "Read", href: "#eulaAndPrivacyNotice" },
    },
  ],
])("a row of the info center describes %s", (_what, trouble, row) => {
  // Fields that a case leaves out aren't compared, but arrays such as `signs` must match
  // completely, so an extra sign fails the test.
  expect(describeTrouble(trouble)).toMatchObject(row);
});

test("the info center shows which of the hub's connections is primary, and how good the cellular reception is", () => {
  // The hub uses Ethernet now, although its settings below make the cellular link the primary one.
  // So "On" and "Backup channel" can stand in the same row.
  const state = { CommunicationLink: 1, IsSimCardReady: true, ReceptionLevel: 3 };
  // Level 3 is shown as 3 times 20, that is 60 percent.
  expect(describeChannels(state, { PrimaryLink: 2 })).toMatchObject([
    { label: "Ethernet", tagline: "Backup channel", status: "On" },
    { tagline: "Primary channel", status: "60%", icon: "icon-ic_RF_mobile_03 orange_icon" },
  ]);
  // Without reception the SIM row stays, but it shows no percentage.
  expect(describeChannels({ ...state, ReceptionLevel: 0 })[1]).toMatchObject({ status: "" });
  // A SIM card that isn't ready has no row, so only Ethernet is left.
  expect(describeChannels({ ...state, IsSimCardReady: false })).toHaveLength(1);
  // Being offline outweighs the links that the state still names.
  expect(describeChannels({ ...state, IsPanelOffline: true })).toEqual([]);
  // Another server may send null for an extender.
  expect(describeChannels(null, null)).toMatchObject([{ tagline: "Primary channel", status: "" }]);
});
