import { html, nothing, type TemplateResult } from "lit-html";
import { until } from "lit-html/directives/until.js";
import { reportError } from "@/base/report_error";
import { first } from "./first";
import type { later } from "./later";

export type IconName = keyof typeof first | keyof typeof later;

type Drawings = Partial<Record<string, string>>;

let loaded: Drawings = first;
let loading: Promise<Drawings> | undefined;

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
  loading ??= import("./later").then((module) => {
    loaded = { ...first, ...module.later };
    return loaded;
  });
  try {
    const drawing = (await loading)[name];
    if (!drawing) reportError(new Error(`The icon "${name}" has no drawing`));
    return drawing ?? "";
  } catch {
    loading = undefined;
    return "";
  }
}
