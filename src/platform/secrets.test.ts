/*
 * Checks that saves, loads and removals of one secret take effect in the order of the calls. A map
 * takes the place of the browser's storage, and each write waits one millisecond per character, so
 * a long text would land last if the writes ran side by side.
 */
import { expect, test, vi } from "vitest";
import { loadSecret, removeSecret, saveSecret } from "./secrets";

const kept = vi.hoisted(() => new Map<string, string>());

/** The longer the text, the longer it takes to write. */
vi.mock("./browser_vault", () => ({
  browserVault: () => ({
    getItem: async (name: string) => kept.get(name) ?? null,
    async setItem(name: string, text: string) {
      await new Promise((resolve) => setTimeout(resolve, text.length));
      if (text === "refused") throw new Error("no room");
      kept.set(name, text);
    },
    removeItem: async (name: string) => void kept.delete(name),
  }),
}));

test("a secret that takes long to save can't overwrite a newer secret or undo a removal", async () => {
  // This text has 33 characters and the next one 5, so unordered writes would end with the older
  // text.
  void saveSecret("password", "a long password of the first user");
  void saveSecret("password", "short");
  expect(await loadSecret("password")).toBe("short");

  void saveSecret("password", "a password that the logout removes");
  void removeSecret("password");
  expect(await loadSecret("password")).toBeUndefined();

  // The expectation is attached at once, so the rejection is never unhandled. The save after it
  // shows that a failed action doesn't block the queue.
  const refusal = expect(saveSecret("password", "refused")).rejects.toThrow("no room");
  void saveSecret("password", "next");
  expect(await loadSecret("password")).toBe("next");
  await refusal;
});
