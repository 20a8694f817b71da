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

/** What a request needs before it is looked at, and what its handler is then given. */
interface Contexts {
  /** Nothing. */
  open: Visitor;
  /** An account and its password. */
  account: Owner;
  /** An account that belongs to the hub. */
  hub: Resident;
  /** The same, and the hub must be online. */
  command: Resident;
}

type Access = keyof Contexts;

/** A code that refuses, or the reply's fields; nothing when it is just done. */
type Answer<R> = number | Partial<R> | undefined;

export interface Endpoint<P extends string = string> {
  path: P;
  /** On paths that several operations share. */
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

/** A request whose `methodToInvoke` chooses what is done. */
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

/** A request that is answered with pictures. */
export function film<P extends keyof StreamRequests>(
  path: P,
  fields: Fields<StreamRequests[P]>,
  answer: Handler<StreamRequests[P], "command", { Value: string; film: Film }>,
): Endpoint<P> {
  return { path, access: "command", check: record(fields), answer } as Endpoint<P>;
}

/** The account fields that most bodies begin with, under the names in use. */
export const account = { userName: text, password: text };
export const hubAccount = { ...account, panelId: id };
export const numericHubAccount = { ...account, panelId: int };
export const emailHubAccount = { email: text, password: text, panelId: id };
