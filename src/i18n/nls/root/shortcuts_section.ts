/**
 * Supplies one toast text, which keeps its nested path under `shortcutsSection`.
 */
export const shortcutsSection = {
  toastMessages: {
    updatingShortcuts: "Updating shortcuts…",
  },
} as const;
