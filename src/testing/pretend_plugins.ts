import { vi } from "vitest";
import { type Answer, playDevicePlugins } from "@/platform/device_plugins";

interface Call {
  action: string;
  data: unknown;
  ok: Answer;
  fail: Answer;
}

/** Records the actions that the makers' plugins are asked for. The test answers them. */
export function pretendPlugins() {
  const calls: Call[] = [];
  playDevicePlugins((_, action, data, ok, fail) => void calls.push({ action, data, ok, fail }));
  return {
    calls,
    actions: () => calls.map(({ action }) => action),
    /** Waits for the last call of an action. */
    call: (action: string) =>
      vi.waitFor(() => {
        const call = calls.findLast((each) => each.action === action);
        if (!call) throw new Error(`Nobody asked for ${action}`);
        return call;
      }),
  };
}
