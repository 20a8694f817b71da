/*
 * Hands a list with a null ahead of a good record to each service in the table and checks that the
 * good record still takes effect. Each row supplies the record, a function that passes the list on
 * and one that looks for the result, so one test body serves them all. The mocked `reportError`
 * shows that the null is reported once.
 */
import { expect, test, vi } from "vitest";
import { codes } from "@/codes";
import { panelCapabilitiesService } from "@/services/hub/panel_capabilities_service";
import { panelConfigurationsService } from "@/services/hub/panel_configurations_service";
import { SynchronizationSteps } from "@/services/hub/synchronization/steps";
import { Rule } from "@/services/rules/rule";
import { rules } from "@/services/rules/rules";
import { userManager } from "@/services/users/user_manager";

const reported = vi.hoisted(() => vi.fn());
vi.mock("@/base/report_error", () => ({ reportError: reported }));

const steps = new SynchronizationSteps();
const step = { synchronizationType: "Users", endSynchronizationTime: "2026-01-01T00:00:00Z" };
const { exitDelayEnable } = codes.panelCapabilities;
const { exitDelayTime } = codes.panelConfiguration;

test.each<[string, object, (list: never[]) => void, () => unknown]>([
  [
    "hub's capabilities",
    { type: exitDelayEnable, value: true },
    (list) => panelCapabilitiesService.updateData(list),
    () => panelCapabilitiesService.isExitDelayEnable(),
  ],
  [
    "hub's configurations",
    { type: exitDelayTime, value: 30 },
    (list) => panelConfigurationsService.updateData(list),
    () => panelConfigurationsService.getExitDelayTime(),
  ],
  [
    "users",
    { id: 7, name: "Ann" },
    (list) => userManager.updateData(list, [], false),
    () => userManager.getUser(7),
  ],
  [
    "removed rules",
    { Id: 7 },
    (list) => {
      // The rule has to be there first, or an empty list would prove nothing about the removal.
      rules.add(new Rule({ Id: 7 }));
      rules.removeRules(list, { showErrors: false });
    },
    () => rules.length === 0,
  ],
  [
    "synchronisation steps",
    { panelId: 7, synchronizationSteps: [step] },
    (list) => steps.follow(list, undefined),
    () => steps.get(7),
  ],
])("a null record among the %s is left out, the others are kept", (_name, good, take, find) => {
  reported.mockClear();
  // With the null in front, a loop that broke off at it would never reach the good record.
  take([null, good] as never[]);
  expect(find()).toBeTruthy();
  expect(reported).toHaveBeenCalledTimes(1);
});
