import type { StreamRequests } from "../src/wire/events";
import type { Body, Path, ReplyTo } from "../src/wire/requests";
import { type Check, type Fields, id, int, just, record, text } from "./checks";
import type { Account, Cloud } from "./cloud";
import type { Film } from "./film";
import type { Hub, Member } from "./hub";

interface Visitor {
  cloud: Cloud;
}

interface Owner extends Visitor {
  account: Account;
}

export interface Resident extends Owner {
  hub: Hub;
  member: Member;
}

/**
 * What the simulator checks before it calls a request's handler, and the context that the handler
 * gets.
 */
interface Contexts {
  /** Nothing is checked. */
  open: Visitor;
  /** An account and its password. */
  account: Owner;
  /** An account that belongs to the hub. */
  hub: Resident;
  /** The same, and the hub must be online. */
  command: Resident;
}

type Access = keyof Contexts;

/**
 * A `Response` code that refuses the request, or fields of the reply. `undefined` means success
 * without further fields.
 */
type Answer<R> = number | Partial<R> | undefined;

export interface Endpoint<P extends string = string> {
  path: P;
  /** The `methodToInvoke` that the endpoint answers, if several endpoints share the path. */
  method?: string;
  access: Access;
  check: Check<unknown>;
  answer(body: unknown, context: Resident): Answer<object>;
}

type Handler<B, A extends Access, R> = (body: B, context: Contexts[A]) => Answer<R>;

export function request<P extends Path, A extends Access>(
  path: P,
  access: A,
  fields: Fields<Body<P>> | Check<Body<P>>,
  answer: Handler<Body<P>, A, ReplyTo<P>>,
): Endpoint<P> {
  const check = typeof fields === "function" ? fields : record(fields);
  return { path, access, check, answer } as Endpoint<P>;
}

type Methods<B> = B extends { methodToInvoke: infer M extends string } ? M : never;
type BodyOf<B, M> = B extends { methodToInvoke: infer N } ? (M extends N ? B : never) : never;

/** Defines one of several operations that share a path and differ in `methodToInvoke`. */
export function operation<P extends Path, M extends Methods<Body<P>>, A extends Access>(
  path: P,
  method: M,
  access: A,
  fields: Omit<Fields<BodyOf<Body<P>, M>>, "methodToInvoke">,
  answer: Handler<BodyOf<Body<P>, M>, A, ReplyTo<P>>,
): Endpoint<P> {
  const check = record({ methodToInvoke: just(method), ...fields } as Fields<object>);
  return { path, method, access, check, answer } as Endpoint<P>;
}

/** Defines a request whose response is a stream of pictures. */
export function film<P extends keyof StreamRequests>(
  path: P,
  fields: Fields<StreamRequests[P]>,
  answer: Handler<StreamRequests[P], "command", { Value: string; film: Film }>,
): Endpoint<P> {
  return { path, access: "command", check: record(fields), answer } as Endpoint<P>;
}

/** Checks of the account fields that most request bodies begin with. */
export const account = { userName: text, password: text };
export const hubAccount = { ...account, panelId: id };
export const numericHubAccount = { ...account, panelId: int };
export const emailHubAccount = { email: text, password: text, panelId: id };
