import { errors, unknownErrorCodes, userMessage, userMessagesErrorCodes } from "@/codes/responses";
import { codeByName, looseNameByCode, nameByCode } from "./find";

export const getErrorCode = codeByName(errors);
export const getErrorStringByCode = nameByCode(errors);
export const getUserMessagesErrorKey = looseNameByCode(userMessagesErrorCodes);
export const getUserMessage = nameByCode(userMessage);

const findUnknownErrorCode = codeByName(unknownErrorCodes);

/** The id to show with an unknown error of this request. */
export const getUnknownErrorCode = (apiMethod = "") =>
  findUnknownErrorCode(apiMethod) ?? unknownErrorCodes.Unknown;
