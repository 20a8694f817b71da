import type { Plugin } from "vite";

export function simulatorPlugin(): Plugin {
  return { name: "simulated-cloud" };
}
