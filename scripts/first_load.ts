import type { Plugin, Rolldown } from "vite";

/**
 * The modules that load together in each step. A module that an earlier step has loaded isn't
 * loaded again.
 */
const steps = {
  start: [
    "/src/main.ts",
    "/src/modules/login/login_screen.ts",
    // The app needs it at every start in a browser.
    "/src/platform/browser_vault.ts",
  ],
  house: [
    "/src/modules/main/house.ts",
    "/src/modules/main/arming/application_dashboard.ts",
    // Explains why the house couldn't be armed. It has to open at once, since the user may be at
    // the door already.
    "/src/common/forms/arming_popup.ts",
  ],
};

let stepOf: Map<string, string> | undefined;

/** Bundles each step into one file. The bundler alone would make dozens. */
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
        // Only the code tables that are used are included, not all that the index of the codes
        // exports.
        if (!imported.includes("/src/codes/")) ids.add(imported);
      }
    }
  }
  return found;
}

/**
 * Makes a file import only the code tables that it uses. For `const { errors } = codes` the bundler
 * may include all tables, but for `codes.errors` only one.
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
