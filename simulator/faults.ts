import type { Reply } from "../src/wire/reply";
import { randomFrom } from "./random";

/** What can go wrong with a reply. */
export interface Fault {
  /** Refuse with this `Response` code; the request has no effect. */
  refuse?: number;
  /** Answer this many milliseconds late. The request has its effect at once. */
  delay?: number;
  /** Answer only when this is settled. The request has its effect at once. */
  until?: Promise<void>;
  /** Answer with this HTTP status. */
  status?: number;
  /** Cut the reply's text in half. */
  garble?: boolean;
  /** Never answer. */
  drop?: boolean;
  /** Leave out the fields of this name, wherever they stand in the reply. */
  omit?: string;
  /** Change the reply to one that this cloud never sends by itself, but another may. */
  edit?(reply: Reply): object;
}

interface Scope {
  /** End of a path or a `methodToInvoke`: "getState", "Arm". Absent: every request. */
  on?: string;
  /** How many requests get the fault; by default one. */
  times?: number;
  /** The share of requests that get the fault, from 0 to 1. */
  share?: number;
}

interface Rule extends Required<Omit<Scope, "on">> {
  on: string;
  fault: Fault;
}

/** Whether a request's path ends with this name, or its `methodToInvoke` is this name. */
export function isNamed(name: string, path: string, { methodToInvoke }: Record<string, unknown>) {
  return methodToInvoke === name || path.toLowerCase().endsWith(name.toLowerCase());
}

export class Faults {
  private rules: Rule[] = [];
  private readonly random: () => number;

  constructor(seed: number) {
    this.random = randomFrom(seed);
  }

  add(fault: Fault, { on = "", times = 1, share = 1 }: Scope = {}) {
    this.rules.push({ fault, on, times, share });
  }

  /** Holds back the next answer until the returned function is called. */
  hold(on: string, fault: Fault = {}): () => void {
    let release = () => {};
    const until = new Promise<void>((resolve) => {
      release = resolve;
    });
    this.add({ ...fault, until }, { on });
    return release;
  }

  clear() {
    this.rules = [];
  }

  /** Returns the fault for this request, and counts it as used. */
  take(path: string, body: Record<string, unknown>): Fault {
    const rule = this.rules.find(
      ({ on, times, share }) => times > 0 && isNamed(on, path, body) && this.random() < share,
    );
    if (!rule) return {};
    rule.times -= 1;
    return rule.fault;
  }
}
