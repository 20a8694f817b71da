import { vi } from "vitest";
import { type Answer, playDevicePlugins } from "@/platform/device_plugins";

interface Call {
  action: string;
  data: unknown;
  ok: Answer;
  fail: Answer;
}

/** Takes down what the makers' plugins are asked for, and answers when the test does. */
export function pretendPlugins() {
  const calls: Call[] = [];
  playDevicePlugins((_, action, data, ok, fail) => void calls.push({ action, data, ok, fail }));
  return {
    calls,
    actions: () => calls.map(({ action }) => action),
    /** The last call of an action, once it is there. */
    call: (action: string) =>
      vi.waitFor(() => {
        const call = calls.findLast((each) => each.action === action);
        if (!call) throw new Error(`Nobody asked for ${action}`);
        return call;
      }),
  };
}
