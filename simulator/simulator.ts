import type { Id, Reply } from "../src/wire/reply";
import { Clock } from "./clock";
import type { Cloud } from "./cloud";
import { type ResponseCode, refuse, responses } from "./codes";
import type { Endpoint, Resident } from "./endpoint";
import { Faults, isNamed } from "./faults";
import { type Film, send } from "./film";
import { House } from "./house";
import { endpoints } from "./requests";
import { buildWorld } from "./world";

export interface LoggedRequest {
  path: string;
  body: Record<string, unknown>;
  time: string;
  reply: Reply;
  /** What was wrong with the request itself. This is always a bug in the client. */
  complaint?: string;
}

/** An answer as it goes over the network. */
interface Exchange {
  status: number;
  headers: Record<string, string>;
  text: string;
  /** Pictures, sent instead of the text. */
  film?: Film;
  delay: number;
  until?: Promise<void>;
  isDropped: boolean;
}

interface Options {
  /** The clock, in milliseconds since 1970. By default the real or the test's fake one. */
  now?: () => number;
  seed?: number;
  /** Called for every request that the real server wouldn't understand. */
  onComplaint?: (complaint: string) => void;
}

export type Simulator = ReturnType<typeof createSimulator>;

/** Returns the path of a request behind one of the server's two API addresses. */
export function apiPathOf(url: string) {
  return /\/(?:ORX\.API\/API|ORX\.Activity\.API\/api)\/([^?]+)/i.exec(url)?.[1];
}

export function createSimulator({ now = () => Date.now(), seed = 1, onComplaint }: Options = {}) {
  const clock = new Clock(now);
  const cloud = buildWorld(clock);
  const faults = new Faults(seed);
  const requests: LoggedRequest[] = [];

  function exchange(path: string, body: Record<string, unknown> = {}): Exchange {
    const method = String(body.methodToInvoke ?? "");
    const fault = faults.take(path, body);
    clock.settle();
    const found = findEndpoint(path, method);
    const complaint = typeof found === "string" ? found : found.check(body, "body");
    const answer =
      typeof found === "string" || complaint
        ? refuse.ArgumentsParsingFailure
        : (fault.refuse ?? serve(cloud, found, body));
    const { film, ...reply } = toReply(answer);
    const edited = fault.edit?.(structuredClone(reply)) ?? reply;
    const text = JSON.stringify(edited, (key, value) => (key === fault.omit ? undefined : value));

    const entry = { path, body, time: clock.time(), reply: JSON.parse(text) };
    requests.push(complaint ? { ...entry, complaint } : entry);
    if (complaint) onComplaint?.(`${[path, method].join(" ").trim()}: ${complaint}`);
    const sent = fault.garble ? text.slice(0, text.length / 2) : text;
    // Requests for pictures get their reply in a header.
    const isForFilm = /^video\//i.test(path);
    return {
      status: fault.status ?? (found === unknownPath ? 404 : 200),
      headers: isForFilm ? { "Command-Result": sent } : { "Content-Type": "application/json" },
      text: isForFilm ? "" : sent,
      film,
      delay: fault.delay ?? 0,
      until: fault.until,
      isDropped: fault.drop ?? false,
    };
  }

  return {
    cloud,
    clock,
    faults,
    /** Every request so far, oldest first. */
    requests,
    /** The bodies sent to a path or a `methodToInvoke`: `sent("Arm")`. */
    sent: (name: string) =>
      requests.filter(({ path, body }) => isNamed(name, path, body)).map(({ body }) => body),
    /** Returns the reply to a request, without any network in between. */
    handle: (path: string, body: object) => {
      exchange(path, body as Record<string, unknown>);
      return requests.at(-1)?.reply as Reply;
    },
    exchange,
    /** Stands in for the browser's `fetch` in unit tests, with fake timers too. */
    fetch: async (url: string | URL | Request, init: RequestInit = {}) => {
      const path = apiPathOf(url instanceof Request ? url.url : String(url)) ?? "";
      const answer = exchange(path, JSON.parse(String(init.body)));
      const { status, headers, text, film, delay, until, isDropped } = answer;
      await new Promise<void>((resolve, reject) => {
        init.signal?.addEventListener("abort", () => reject(init.signal?.reason));
        if (isDropped) return;
        if (until) void until.then(resolve);
        else if (delay) setTimeout(resolve, delay);
        else resolve();
      });
      return new Response(film ? stream(film, init.signal) : text, { status, headers });
    },
    /** Returns the house with this hub name, to make things happen there. */
    house: (name = "Home") => {
      const hub = cloud.hubs.find((each) => each.name === name);
      if (!hub) throw new Error(`There is no hub "${name}"`);
      return new House(cloud, hub);
    },
    /** Returns the house whose hub the app polled last. */
    houseInUse: () => {
      const poll = requests.findLast(({ path }) => path.toLowerCase() === "systemstatus/getstate");
      const hub = cloud.findHub(Number(poll?.body.panelId)) ?? cloud.hubs[0];
      if (!hub) throw new Error("There is no hub");
      return new House(cloud, hub);
    },
    account: (email: string) => {
      const account = cloud.findAccount(email);
      if (!account) throw new Error(`There is no account "${email}"`);
      return account;
    },
    /** What the client did wrong. Tests expect none. */
    get complaints() {
      return requests.flatMap(({ path, complaint }) => (complaint ? `${path}: ${complaint}` : []));
    },
  };
}

const unknownPath = "there is no such path";

/** The endpoint, or why there is none. */
function findEndpoint(path: string, method: string) {
  const isAsked = (known: string) => known.toLowerCase() === path.toLowerCase();
  const operations = endpoints.filter((endpoint) => isAsked(endpoint.path));
  const endpoint = operations.find((each) => !each.method || each.method === method);
  if (endpoint) return endpoint;
  return operations.length ? "there is no such operation" : unknownPath;
}

type Answer = ReturnType<Endpoint["answer"]>;

function stream(film: Film, signal?: AbortSignal | null): ReadableStream<Uint8Array> {
  let stop = () => {};
  return new ReadableStream({
    start: (controller) => {
      stop = send(
        film,
        (bytes) => controller.enqueue(bytes),
        () => controller.close(),
      );
      signal?.addEventListener("abort", () => {
        stop();
        controller.error(signal.reason);
      });
    },
    cancel: () => stop(),
  });
}

function toReply(answer: Answer): Reply & { film?: Film } {
  const fields: Partial<Reply> & { film?: Film } =
    typeof answer === "number" ? { Response: answer } : { ...answer };
  const Response = fields.Response ?? 0;
  return { ...fields, Response, ResponseDescription: responses[Response as ResponseCode] };
}

/** Checks the account and the hub as far as the endpoint requires, then calls its handler. */
function serve(cloud: Cloud, { access, answer }: Endpoint, body: Record<string, unknown>): Answer {
  const context = { cloud } as Resident;
  if (access === "open") return answer(body, context);

  const name = body.userName ?? body.username ?? body.email;
  const account = cloud.findAccount(String(name));
  if (!account || account.password !== body.password) return refuse.WrongPassword;
  if (account.isLocked) return refuse.Lockout;
  context.account = account;
  if (access === "account") return answer(body, context);

  if (account.passwordExpired) return refuse.PasswordExpired;
  const hub =
    body.panelId === undefined ? cloud.defaultHubOf(account) : cloud.findHub(body.panelId as Id);
  const member = hub?.members.find((each) => each.account === account);
  if (!hub || !member) return refuse.NoAssociatedPanel;
  if (access === "command" && hub.state.IsPanelOffline) return refuse.PanelNotConnected;
  return answer(body, Object.assign(context, { hub, member }));
}
