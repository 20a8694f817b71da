import { html, nothing, type TemplateResult } from "lit-html";
import { until } from "lit-html/directives/until.js";
import { reportError } from "@/base/report_error";
import { first } from "./first";
import type { home } from "./home";
import type { later } from "./later";

export type IconName = keyof typeof first | keyof typeof home | keyof typeof later;

type Drawings = Partial<Record<string, string>>;

let loaded: Drawings = first;
let loading: Promise<unknown> | undefined;

/** Takes drawings that are there before anybody asks for one, and so show at once. */
export function addDrawings(drawings: Drawings): void {
  loaded = { ...loaded, ...drawings };
}

/** A drawing beside a text needs no label; one that stands alone does. */
export function icon(name: IconName, label?: string, className = ""): TemplateResult {
  return html`<svg
    class="icon ${className}"
    viewBox="0 0 24 24"
    data-icon=${name}
    role=${label ? "img" : nothing}
    aria-label=${label || nothing}
    aria-hidden=${label ? nothing : "true"}
  ><path d=${loaded[name] ?? until(loadDrawing(name), "")}></path></svg>`;
}

/** The icon that a style-class text such as "icon-percent red_icon" names, with its other classes. */
export function classIcon(classes: string, label?: string): TemplateResult | typeof nothing {
  const name = classes.split(" ").find((part) => /^icon?-/.test(part));
  return name ? icon(name as IconName, label, classes) : nothing;
}

async function loadDrawing(name: IconName): Promise<string> {
  loading ??= Promise.all([
    import("./home").then(({ home }) => addDrawings(home)),
    import("./later").then(({ later }) => addDrawings(later)),
  ]);
  try {
    await loading;
    const drawing = loaded[name];
    if (!drawing) reportError(new Error(`The icon "${name}" has no drawing`));
    return drawing ?? "";
  } catch {
    loading = undefined;
    return "";
  }
}
