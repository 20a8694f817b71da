import { type DeviceLike, fieldsOf } from "@/lib/zwave_util";
import { errorManager } from "@/services/requests/error_manager";
import { type Outcome, type PostOptions, post } from "@/services/requests/sync";
import { type Account, accountFields, currentHub } from "@/services/session/data_model";
import type { DeviceRecord } from "@/wire/devices";
import type { Id, Reply } from "@/wire/reply";
import type { Body, Path, ReplyTo } from "@/wire/requests";

/** What a command is about: a device, or the hub or repeater that carries it out. */
type Subject = DeviceLike | { PanelId?: Id };

const ownHub = ({ PanelId }: { PanelId?: Id }): Id => PanelId || currentHub();

/** Ways to choose the hub whose id is sent as `panelId`. */
const hubs = {
  current: currentHub,
  own: ownHub,
  ownAsNumber: (device: { PanelId?: Id }) => Number(ownHub(device)),
};

type Shared = "userName" | "email" | "password" | "panelId" | "deviceId" | "methodToInvoke";

interface Row<B, Input> {
  /** The field in which the request sends the account's name. */
  account: B extends { email: string } ? "email" : "userName";
  hub: keyof typeof hubs;
  /** Which of the device's two numbers is sent as `deviceId`. */
  deviceId?: "Id" | "PkId";
  /** The fields that only this command has. */
  fields?: (device: DeviceRecord, input: Input) => Omit<B, Shared>;
}

interface Command<P extends Path, Input> extends Row<Body<P>, Input> {
  path: P;
  method?: string;
}

type Methods<B> = B extends { methodToInvoke: infer M extends string } ? M : never;
type BodyOf<B, M> = B extends { methodToInvoke: infer N } ? (M extends N ? B : never) : never;

export function request<P extends Path, Input = undefined>(
  path: P,
  row: Row<Body<P>, Input>,
): Command<P, Input> {
  return { path, ...row };
}

/** A command on a path where `methodToInvoke` chooses the operation. */
export function operation<P extends Path, M extends Methods<Body<P>>, Input = undefined>(
  path: P,
  method: M,
  row: Row<BodyOf<Body<P>, M>, Input>,
): Command<P, Input> {
  return { path, method, ...row } as unknown as Command<P, Input>;
}

interface CommandOptions extends PostOptions {
  /** The account to send, for commands that clean up after a session that may have ended. */
  account?: Account;
}

type Arguments<Input> = [Input] extends [undefined]
  ? [input?: undefined, options?: CommandOptions]
  : [input: Input, options?: CommandOptions];

export async function sendCommand<P extends Path, Input>(
  { path, method, account, hub, deviceId, fields }: Command<P, Input>,
  subject: Subject,
  ...[input, { account: owner = accountFields(), ...options } = {}]: Arguments<Input>
): Promise<Outcome<ReplyTo<P>>> {
  const device = fieldsOf(subject as DeviceLike) as DeviceRecord;
  const { userName, password } = owner;
  const body = {
    [account]: userName,
    password,
    panelId: hubs[hub](device),
    ...(deviceId && { deviceId: device[deviceId] }),
    ...fields?.(device, input as Input),
    ...(method && { methodToInvoke: method }),
  };
  return failWithoutCode(await post(path, body as unknown as Body<P>, options), options);
}

/**
 * Turns a reply without a code into a failure: it doesn't say whether the server accepted the
 * command.
 */
function failWithoutCode<R extends Partial<Reply>>(
  outcome: Outcome<R>,
  { doNotThrowError }: PostOptions,
): Outcome<R> {
  if (outcome.kind !== "reply" || outcome.reply.Response !== undefined) return outcome;
  // `post` has reported all of these but the empty ones, which have only `url` and `apiMethod`.
  const isEmpty = Object.keys(outcome.reply).length === 2;
  if (isEmpty && !doNotThrowError) errorManager.triggerGeneralError({});
  return { kind: "failure", failure: {} };
}
