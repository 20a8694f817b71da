import type Backbone from "backbone";
import { PubSubService } from "@/base/bus";
import { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { namesService } from "@/codes/names_service";
import { findText, getText } from "@/i18n/manager";
import { sameId } from "@/lib/ids";
import { showMessage } from "@/lib/messages";
import type { UserMessage } from "@/wire/polling";
import { noteExplanation } from "./explanations";

/** What is known about a request that got no usable reply. */
export interface TransportFailure {
  status?: number;
  statusText?: string;
  responseText?: string;
}

type ErrorCode = keyof typeof codes.errors;
type CommandResult = keyof typeof codes.userMessagesErrorCodes;

/** The argument of "command:failed", which is triggered before the user sees a message. */
export interface CommandFailure {
  /** The `Value` of the reply to the command. */
  commandId: unknown;
  name: CommandResult | undefined;
  /** A listener sets it if the message may wait for the end of an alarm. */
  waitsForAlarm?: boolean;
}

type ErrorHandler = (code: number, url?: string, apiMethod?: string) => void;

// Several commands are remembered. Otherwise a later command would hide that an earlier one failed.
const rememberedCommands = 8;

/** The error codes that always show the text of the same name, whichever request they answer. */
const namedMessages = [
  "Timeout",
  "WrongCommandCode",
  "NoDtmfCode",
  "NoUserId",
  "PanelReturnedErrorCode",
  "FailedInGeneratingMessageId",
  "AccessDenied",
  "MainPanelNotConnected",
] as const satisfies readonly ErrorCode[];

const noResponse = (message: string | undefined, title = getText("popupArmFailedTitle")) => {
  if (message) showMessage({ title, message });
};

const defaultHandlers: Partial<Record<ErrorCode, ErrorHandler>> = {
  ...Object.fromEntries(
    namedMessages.map((name) => [name, () => noResponse(getText(["errors", name]))]),
  ),
  UnkownError: (_code, _url, apiMethod) =>
    noResponse(
      getText(["errors", "UnkownError"], { errorId: namesService.getUnknownErrorCode(apiMethod) }),
    ),
  PanelNotConnected: () => {
    if (!location.hash.includes("#startServiceMode")) {
      noResponse(getText(["errors", "PanelNotConnected"]));
    }
  },
  RuleTriggerDateInvalid: () =>
    noResponse(
      getText(["errors", "RuleTriggerDateInvalid"]),
      getText("popupSmartRulesFailedTitle"),
    ),
  SystemNotSyncronized: () =>
    PubSubService.publish("openToast", getText(["devicesSection", "toastMessages", "syncIssues"])),
  MaxRulesExceeded: () => noResponse(getText(["errors", "maxRulesNumber"])),
};

const registrationRequests = ["AddNewUserToNewPanel", "AddExistingUserToNewPanel"];

/** The texts of command results that have a popup section of their own. */
const commandPopups: Partial<Record<CommandResult, () => { title: string; message: string }>> = {
  AuthenticationFailure: () => devicePopup("LearnedDeviceDifferentFromUpdated"),
  DeviceIsAlreadyInstalled: () => devicePopup("LearnedDeviceAlreadyInstalled"),
  LearnTimeout: () => devicePopup("LearnedDevicePanelTimeout"),
  InvalidTagAccessCodeLength: () => devicePopup("accessCodeLengthError"),
  InvalidTagAccessCodePattern: () => devicePopup("accessCodeNumbersError"),
};

let accessCodeLength: () => number | undefined = () => undefined;

function devicePopup(section: string): { title: string; message: string } {
  const path = ["devicesSection", "popups", section];
  return {
    title: findText([...path, "title"]) ?? "",
    message: findText([...path, "message"], { length: accessCodeLength() ?? "" }) ?? "",
  };
}

/**
 * Shows the errors that the server or the hub reports, and notifies the modules that handle some of
 * them.
 */
class ErrorManager extends Vent {
  #commands: unknown[] = [];
  #userMessages: readonly UserMessage[] = [];

  /**
   * Registers the default messages before any other module can add a handler, so that they are
   * shown first.
   */
  constructor() {
    super();
    for (const [name, handler] of Object.entries(defaultHandlers)) {
      this.on(`error:${codes.errors[name as ErrorCode]}`, (...args: Parameters<ErrorHandler>) => {
        handler(...args);
      });
    }
  }

  /**
   * Sets the function that returns the length of an access code. The hub's configurations provide
   * it.
   */
  useAccessCodeLength(read: typeof accessCodeLength): void {
    accessCodeLength = read;
  }

  /**
   * Adds a handler for an error code. It is removed together with the listener's other
   * subscriptions.
   */
  registerHandler(code: number, listener: Backbone.EventsMixin, handler: ErrorHandler): void {
    listener.listenTo(this, `error:${code}`, handler);
  }

  /** Whether the error code has a handler, which shows a message or does what is needed. */
  isHandled(code: number): boolean {
    const { _events = {} } = this as { _events?: object };
    return `error:${code}` in _events;
  }

  triggerError(code: number, ...details: unknown[]): void {
    this.trigger("error:allErrors", code, ...details);
    this.trigger(`error:${code}`, code, ...details);
    const { ActionInvalidByServicePackage, AccessDenied } = codes.errors;
    if (code === ActionInvalidByServicePackage || code === AccessDenied) {
      this.trigger("removeLastUpdateTime");
    }
  }

  triggerGeneralError(failure: TransportFailure, _url?: string, apiMethod = ""): void {
    if (failure.status) {
      const message = `${getText("popupHttpError")} (${failure.status})`;
      showMessage({ title: getText(["errors", "httpError"]), message });
    } else if (registrationRequests.includes(apiMethod)) {
      const message = {
        title: getText(["errors", "errorPopupTitle"]),
        message: getText(["errors", "GenericErrorRegistration"]),
        button: getText("popupClose"),
      };
      showMessage(message, () => {
        location.hash = "#login";
      });
    } else {
      showMessage({ title: getText("loginMsgNoConnection"), message: getText("popupHttpError") });
    }
  }

  setLastGuid(value: unknown): void {
    if (!value) return;
    this.#commands = [...this.#commands, value].slice(-rememberedCommands);
    this.#checkCommandResults();
  }

  /**
   * Ignores the hub's later report about a command, since the user has been told already that it
   * failed.
   */
  forgetCommand(commandId: unknown): void {
    this.#commands = this.#commands.filter((id) => id !== commandId);
  }

  setUserMessages(messages: readonly UserMessage[] = []): void {
    this.#userMessages = messages;
    this.#checkCommandResults();
  }

  #checkCommandResults(): void {
    for (const { commandId, commandCode } of this.#userMessages) {
      if (sameId(commandCode, 0) || !this.#commands.includes(commandId)) continue;
      const name = namesService.getUserMessagesErrorKey(commandCode);
      if (isIgnored(name)) continue;
      this.forgetCommand(commandId);
      const failure: CommandFailure = { commandId, name };
      // A listener that waits for this command may show its own message, which then comes first.
      this.trigger("command:failed", failure);
      noteExplanation(failure, () => this.#showCommandResult(failure));
    }
  }

  #showCommandResult({ name, waitsForAlarm }: CommandFailure): void {
    const popup = name && commandPopups[name];
    const content = popup
      ? popup()
      : {
          title: getText("popupArmFailedTitle"),
          message: (name && findText(["errors", name])) ?? getText(["errors", "Unknown"]),
        };
    showMessage({ ...content, button: getText("popupClose") }, undefined, { waitsForAlarm });
  }
}

/**
 * Whether a result isn't shown. A live view that was stopped for another user is only reported on
 * the camera screens, one that was stopped for a clip never.
 */
function isIgnored(name: CommandResult | undefined): boolean {
  if (name === "ResponseStreamStopedDueToPriority") return !location.hash.includes("camera");
  return name === "ResponseStreamStopedDueToClip";
}

export const errorManager = new ErrorManager();
