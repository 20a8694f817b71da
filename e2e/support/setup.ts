/*
 * Wraps each test in withOwnPages and runs explainFailure after it.
 */
import { afterEach, aroundEach } from "vitest";
import { explainFailure, withOwnPages } from "./failure";

aroundEach(withOwnPages);
afterEach(explainFailure);
