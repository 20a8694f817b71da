/*
 * Checks that an address left during loading yields no screen and sends no request.
 */
import { expect, test, vi } from "vitest";
import { findPlace } from "@/modules/main/addresses";

test.each(["history", "video/7"])(
  'if the user leaves "%s" before its screen has loaded, nothing is requested from the server',
  async (address) => {
    const ask = vi.fn();
    vi.stubGlobal("fetch", ask);
    const { row, pattern = "", params = {} } = findPlace(address) ?? {};
    const visit = new AbortController();
    const arrival = { pattern, params, ended: visit.signal };
    const screen = typeof row === "function" ? row(arrival) : row;
    // Aborted after the row has started but before its result is awaited, so that code resuming
    // after an await finds the visit ended.
    visit.abort();
    expect(await screen).toBeUndefined();
    expect(ask).not.toHaveBeenCalled();
  },
);
