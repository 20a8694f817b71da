/*
 * Derives the state of a hub's link to the server from its state and settings, and turns troubles
 * into rows for a list. One function picks a status code, another builds a row from such a code,
 * and a third yields at most one row about a failed backup channel. They keep no state between
 * calls, and the caller decides which codes deserve a row: `Ok` would get one too.
 */
import { codes } from "@/codes";
import { namesService } from "@/codes/names_service";
import { findText, getText } from "@/i18n/manager";
import type { PanelSettings, PanelState } from "@/wire/hubs";

const { backupChannelStatusCodes, deviceTypes, mainChannel, panelCommErrorStatus } = codes;

/** `InstalledModules` of a hub with both Ethernet and a cellular module. */
const bothModules = 3;

/** A row of the info center. */
export interface CommunicationTrouble {
  Id: number;
  Type: number;
  Name: string;
  connectionError: true;
  errorCode: number;
  statusCode: number;
}

interface BackupChannelTrouble {
  type: number;
  Type: number;
  Name: string;
  connectionError: true;
  errorCode: number | undefined;
  backupChannelError: true;
}

/**
 * Returns the state of a hub's or repeater's connection to the server, as a code of
 * `panelCommErrorStatus`.
 */
export function getPanelCommErrorStatus(
  state: Partial<PanelState>,
  settings: Partial<PanelSettings> | undefined,
): number {
  const { Ok, panelOffline, movedToGSM, movedToEthernet, noSIM, noGSM } = panelCommErrorStatus;
  if (state.IsPanelOffline) return panelOffline;
  // Missing settings end here as well, since `undefined` differs from 3.
  if (settings?.InstalledModules !== bothModules) return Ok;
  const { Ethernet, GSM } = mainChannel;
  const isPrimary = (link: number) => settings.PrimaryLink === link;
  const isUsed = (link: number) => state.CommunicationLink === link;
  if (isPrimary(Ethernet) && isUsed(GSM)) return movedToGSM;
  if (isPrimary(GSM) && isUsed(Ethernet)) return movedToEthernet;
  if (!isPrimary(Ethernet) || !isUsed(Ethernet)) return Ok;
  if (state.IsSimCardReady === false) return noSIM;
  // Ethernet is both primary and in use here. An unknown reception level becomes `NaN`, which
  // isn't below 1 and so counts as `Ok`, while 0 or `null` gives `noGSM`.
  return Number(state.ReceptionLevel) < 1 ? noGSM : Ok;
}

export function describeTrouble(statusCode: number, isRepeater: boolean): CommunicationTrouble {
  // A missing SIM gets the `Id` -1 and other codes get 0, even for a repeater, whose type is the
  // same in both cases.
  const isMissingSim = statusCode === panelCommErrorStatus.noSIM;
  const ofHub = isMissingSim ? deviceTypes.SIM : deviceTypes.ControlPanel;
  const type = isRepeater ? deviceTypes.SmartRepeater : ofHub;
  return {
    Id: isMissingSim ? -1 : 0,
    Type: type,
    Name: findText(namesService.getPanelCommErrorStatusString(statusCode) ?? "") ?? "",
    connectionError: true,
    errorCode: type,
    statusCode,
  };
}

export function describeBackupChannel(state: Partial<PanelState>): BackupChannelTrouble[] {
  if (state.BackupChannelStatus !== backupChannelStatusCodes.Failed) return [];
  return [
    {
      type: deviceTypes.ControlPanel,
      Type: deviceTypes.SIM,
      Name: getText("backupChannelErrorName"),
      connectionError: true,
      errorCode: state.BackupChannelStatusDescription,
      backupChannelError: true,
    },
  ];
}
