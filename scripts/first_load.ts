import type { Plugin, Rolldown } from "vite";

/** What loads in one step; what an earlier one has brought is in no later one. */
const steps = {
  start: [
    "/src/main.ts",
    "/src/modules/login/login_screen.ts",
    // Every start in a browser asks for it.
    "/src/platform/browser_vault.ts",
  ],
  house: [
    "/src/modules/main/house.ts",
    "/src/modules/main/arming/application_dashboard.ts",
    // Tells at the door why the house wasn't armed.
    "/src/common/forms/arming_popup.ts",
  ],
};

let stepOf: Map<string, string> | undefined;

/** One file for each step, where the bundler would make dozens. */
export const stepFiles: Rolldown.CodeSplittingGroup[] = Object.keys(steps).map((step, i) => ({
  debugName: step,
  priority: 9 - i,
  name: (id, bundle) => {
    stepOf ??= collect(bundle);
    return stepOf.get(id) === step ? step : null;
  },
}));

function collect(bundle: Rolldown.ChunkingContext): Map<string, string> {
  const found = new Map<string, string>();
  for (const [step, entries] of Object.entries(steps)) {
    const ids = new Set(entries.map((entry) => new URL(`..${entry}`, import.meta.url).pathname));
    for (const id of ids) {
      if (found.has(id)) continue;
      found.set(id, step);
      for (const imported of bundle.getModuleInfo(id)?.importedIds ?? []) {
        // Of the codes a step gets those that it uses, and not all that their index names.
        if (!imported.includes("/src/codes/")) ids.add(imported);
      }
    }
  }
  return found;
}

/**
 * Has a file hold only the code tables that it names. To the bundler `const { errors } = codes` may
 * need them all, where `codes.errors` needs one.
 */
export function singleCodeTables(): Plugin {
  const taken = /^const \{ ([^}]+) \} = codes;$/gm;
  const takeOne = (entry: string) => {
    const [table, name = table] = entry.trim().split(": ");
    return `${name} = codes.${table}`;
  };
  return {
    name: "single-code-tables",
    apply: "build",
    transform(code) {
      if (!code.includes("} = codes;")) return null;
      const single = code.replace(taken, (_line, names: string) => {
        const entries = names.split(",").filter((entry) => entry.trim());
        return `const ${entries.map(takeOne).join(", ")};`;
      });
      return { code: single, map: null };
    },
  };
}
