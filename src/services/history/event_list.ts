import { Collection } from "@/base/collection";
import type { Vent } from "@/base/vent";
import { codes } from "@/codes";
import { pollingRecord } from "@/services/polling/polling_record";
import { updateAgent } from "@/services/polling/update_agent";
import { type Outcome, type PostOptions, post } from "@/services/requests/sync";
import { hubAccountFields } from "@/services/session/data_model";
import type { EventGroups, EventRecord, EventsBody, EventsReply } from "@/wire/events";
import type { Id } from "@/wire/reply";
import type { DeviceFilter } from "./device_filter";
import { HistoryEvent } from "./history_event";

/** Only a list that is "received" may be called empty. */
type ListState = "unknown" | "loading" | "received" | "failed";

type Answer = EventRecord[] | "refused" | "lost" | "outdated";

interface LoadOptions {
  /** Cover the screen while the request runs. */
  spinner?: boolean;
  /**
   * Nobody asked for it: the present events stay on show until there are new ones, and a failure
   * isn't reported.
   */
  isQuiet?: boolean;
}

/** Waits no longer than a poll does, so that a failure is soon followed by the next try. */
const quietly: PostOptions = { doNotThrowError: true, timeout: 15_000 };

const states = { refused: "failed", outdated: "unknown" } as const;

/** The last hundred events that match a filter. Triggers "sync" when `state` has changed. */
export abstract class EventList extends Collection<HistoryEvent> {
  state: ListState = "unknown";
  /** The scroll position when the user opened a clip from the list. */
  lastScrollTopPosition = 0;
  /** That clip, and how many rows were above it. Empty if the list was at its top. */
  lastClip: { id: Id | null | undefined; index: number } | undefined;
  /** Goes up with each request and each reset. An answer to an earlier request is ignored. */
  #requestNumber = 0;
  #latest: Promise<Answer> = Promise.resolve("outdated");
  /** The newest events may be missing, so they are loaded again after the next poll. */
  #isDue = false;

  constructor() {
    super();
    this.on("reset", () => {
      this.#requestNumber += 1;
      this.state = "unknown";
    });
    this.listenTo(updateAgent.agentModel, "change:isBehind", () => {
      if (!updateAgent.isBehind()) this.#isDue = this.state !== "unknown";
    });
  }

  protected abstract eventFilter: DeviceFilter;
  protected abstract conditions(): Pick<EventsBody, "eventTypeList" | "deviceNameList">;

  /**
   * Loads the events again after each pause, as long as the screen shows them. Waits for the first
   * poll, and tries again after the next one if that fails.
   */
  keepCurrent(screen: Vent): void {
    const renew = () => {
      if (this.#isDue) void this.recoverData({ isQuiet: true });
    };
    screen.listenTo(pollingRecord.pollingModel, "sync", renew);
    renew();
  }

  /** Loads the events again. Resolves after every outcome, and `state` shows which one it was. */
  async recoverData(options: LoadOptions = {}): Promise<void> {
    if (!this.eventFilter.isFilterEnabled()) this.eventFilter.clearFilter();
    this.#requestNumber += 1;
    const requestNumber = this.#requestNumber;
    this.#isDue = false;
    if (!options.isQuiet) this.#show("loading");
    this.#latest = this.#ask(options, this.#latest);
    const answer = await this.#latest;
    if (requestNumber !== this.#requestNumber) return;
    if (answer === "lost" || (answer === "refused" && options.isQuiet)) {
      if (options.isQuiet) this.#isDue = true;
      if (this.state === "loading") this.#show("failed");
      return;
    }
    this.reset(typeof answer === "string" ? [] : answer.map(HistoryEvent.read));
    this.#show(typeof answer === "string" ? states[answer] : "received");
  }

  #show(state: ListState): void {
    this.state = state;
    this.trigger("sync", this);
  }

  /**
   * Returns the answer to a new request. If that repeats the request before, it isn't sent, and the
   * answer to the earlier one is returned.
   */
  async #ask({ spinner, isQuiet }: LoadOptions, before: Promise<Answer>): Promise<Answer> {
    const { userName: email, password, panelId } = hubAccountFields();
    const outcome = await post(
      "Events/InvokeApi",
      {
        panelId,
        email,
        password,
        methodToInvoke: "GetEventsHistory",
        numberOfEvents: 100,
        ...this.eventFilter.serialize(),
        ...this.conditions(),
      },
      isQuiet ? quietly : { spinner },
    );
    return outcome.kind === "duplicate" ? before : readAnswer(outcome);
  }
}

function readAnswer(outcome: Exclude<Outcome<EventsReply>, { kind: "duplicate" }>): Answer {
  if (outcome.kind === "outdated") return "outdated";
  if (outcome.kind === "failure") return "lost";
  const { Response, Events = "" } = outcome.reply;
  if (Response !== codes.errors.OK) return "refused";
  try {
    const groups: EventGroups = JSON.parse(Events);
    return groups.map((group) => ({ ...group?.Events?.[0] }) as EventRecord);
  } catch {
    return "lost";
  }
}
