/*
 * Makes the look-ups for rules, their triggers and their actions. Most tables get a pair of
 * functions, one from name to code and one back, and both functions of a pair read the same table,
 * so a new row serves both.
 */
import {
  actionThirdTypes,
  actionTypes,
  actionZolTypes,
  ruleParameterEquationEnum,
  ruleStatus,
  ruleStatusDescription,
  ruleSystemStates,
  SmartHomeTriggerType,
  triggerEvents,
  triggerParamEqs,
  triggerTypes,
} from "@/codes/rules";
import { codeByName, nameByCode } from "./find";

/**
 * 0 is a real code here, that of `pending`, so test a result against `undefined` and not for
 * truth.
 */
export const getRuleStatusCode = codeByName(ruleStatus);
export const getRuleStatusString = nameByCode(ruleStatus);
export const getRuleStatusDescriptionCode = codeByName(ruleStatusDescription);
export const getRuleStatusDescriptionString = nameByCode(ruleStatusDescription);
export const getTriggerTypeCode = codeByName(triggerTypes);
export const getTriggerTypeString = nameByCode(triggerTypes);
export const getTriggerEventCode = codeByName(triggerEvents);
export const getTriggerEventString = nameByCode(triggerEvents);
export const getRuleSystemStateCode = codeByName(ruleSystemStates);
export const getRuleSystemStateString = nameByCode(ruleSystemStates);
export const getRuleParameterEquationEnum = codeByName(ruleParameterEquationEnum);
export const getSmartHomeTriggerType = codeByName(SmartHomeTriggerType);
export const getTriggerParamEqCode = codeByName(triggerParamEqs);
/**
 * Gives a label and not an identifier: 5 becomes "Equal or Higher >=".
 */
export const getTriggerParamEqString = nameByCode(triggerParamEqs);
export const getActionTypeCode = codeByName(actionTypes);
export const getActionTypeString = nameByCode(actionTypes);
export const getActionThirdTypeCode = codeByName(actionThirdTypes);
export const getActionThirdTypeString = nameByCode(actionThirdTypes);
export const getActionZolTypeCode = codeByName(actionZolTypes);
export const getActionZolTypeString = nameByCode(actionZolTypes);
