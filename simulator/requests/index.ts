/*
 * Joins the endpoints of all request groups into one flat list, and has the compiler check that no
 * request of the client is left without one.
 */
import type { StreamRequests } from "../../src/wire/events";
import type { Path } from "../../src/wire/requests";
import type { Endpoint } from "../endpoint";
import { accounts } from "./account";
import { arming } from "./arming";
import { contacts } from "./contacts";
import { devices } from "./devices";
import { events } from "./events";
import { externalParties } from "./external_parties";
import { hubs } from "./hubs";
import { installer } from "./installer";
import { plan } from "./plan";
import { polling } from "./polling";
import { registration } from "./registration";
import { rules } from "./rules";
import { storage } from "./storage";
import { users } from "./users";
import { zwave } from "./zwave";

const answered = [
  accounts,
  arming,
  contacts,
  devices,
  events,
  externalParties,
  hubs,
  installer,
  plan,
  polling,
  registration,
  rules,
  storage,
  users,
  zwave,
].flat();

/**
 * These are the client's paths that no endpoint has. If there are none, the Record below demands
 * nothing. Otherwise it demands a property that the array lacks, and the assignment doesn't
 * compile.
 */
type Unanswered = Exclude<Path | keyof StreamRequests, (typeof answered)[number]["path"]>;

/** All endpoints. If the client has a request without one, the compiler names it here. */
export const endpoints: readonly Endpoint[] & Record<Unanswered, Endpoint> = answered;
