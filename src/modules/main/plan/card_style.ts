import type { CardFieldOptions } from "@/services/plan/card_fields";

const input = {
  "font-size": "0.8rem",
  "font-family": "karbonregular, verdana, sans-serif",
  "line-height": "2.42857143",
  color: "#555",
};
const span = { "font-size": "1.2rem", "line-height": "1.2rem" };

type Style = CardFieldOptions["style"];

/**
 * Styles for the provider's card fields, by the size of the screen. The fields are in frames of the
 * provider, where the app's own style sheets don't apply.
 */
const byScreen: readonly [query: string, style: Style][] = [
  [
    "(orientation: portrait) and (min-height: 647px) and (max-height: 999px)",
    { span: { ...span, "line-height": "2rem" } },
  ],
  [
    "(orientation: portrait) and (max-height: 572px)",
    { span: { ...span, "line-height": "1.8rem" } },
  ],
  [
    "(orientation: portrait) and (min-width: 605px) and (max-width: 768px) and (device-height: 1024px)",
    {
      input: { ...input, "font-size": "1.1rem" },
      span: { "font-size": "1.5rem", left: "2.1rem !important", "line-height": "3rem" },
      "#year": { left: "3rem !important" },
    },
  ],
];

export function cardStyle(): Style {
  const [, special] = byScreen.find(([query]) => matchMedia(query).matches) ?? [];
  return { input, span, "#year": { left: "1.8rem" }, ":focus": { color: "#555" }, ...special };
}
