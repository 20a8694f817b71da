import { errors, unknownErrorCodes, userMessage, userMessagesErrorCodes } from "@/codes/responses";
import { codeByName, looseNameByCode, nameByCode } from "./find";

export const getErrorCode = codeByName(errors);
export const getErrorStringByCode = nameByCode(errors);
export const getUserMessagesErrorKey = looseNameByCode(userMessagesErrorCodes);
export const getUserMessage = nameByCode(userMessage);

const findUnknownErrorCode = codeByName(unknownErrorCodes);

/** Returns the id that the message about an unknown error shows, by the request that failed. */
export const getUnknownErrorCode = (apiMethod = "") =>
  findUnknownErrorCode(apiMethod) ?? unknownErrorCodes.Unknown;
