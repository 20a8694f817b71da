import { nothing } from "lit-html";
import { Directive, type DirectiveResult, directive } from "lit-html/directive.js";
import { reportError } from "@/base/report_error";
import { first } from "./first";
import type { home } from "./home";
import type { later } from "./later";

export type IconName = keyof typeof first | keyof typeof home | keyof typeof later;

type Drawings = Partial<Record<string, string>>;

let loaded: Drawings = first;
let loading: Promise<unknown> | undefined;

/** Icons on the page whose drawing hasn't been loaded yet, or couldn't be loaded. */
const undrawn = new Set<SVGElement>();

/** Adds loaded drawings, and draws the icons that lack theirs. */
export function addDrawings(drawings: Drawings): void {
  loaded = { ...loaded, ...drawings };
  for (const svg of undrawn) drawPath(svg);
}

const blank = document.createElementNS("http://www.w3.org/2000/svg", "svg");
blank.setAttribute("viewBox", "0 0 24 24");
blank.append(document.createElementNS(blank.namespaceURI, "path"));

type Look = [name: IconName, label: string, className: string];

/**
 * Finished icons, which are copied for later use: a long list has a thousand icons, but few
 * different ones.
 */
const drawn = new Map<string, SVGElement>();

class Icon extends Directive {
  #svg: SVGElement | undefined;
  #key = "";

  render(...look: Look): unknown {
    const key = look.join();
    if (!this.#svg) this.#svg = copy(key, look);
    else if (key !== this.#key) draw(this.#svg, look);
    // An icon without a drawing is drawn again next time, which loads the drawing if that failed
    // before.
    this.#key = loaded[look[0]] ? key : "";
    return this.#svg;
  }
}

function copy(key: string, look: Look): SVGElement {
  const model = drawn.get(key);
  if (model) return model.cloneNode(true) as SVGElement;
  const svg = blank.cloneNode(true) as SVGElement;
  draw(svg, look);
  if (loaded[look[0]]) drawn.set(key, svg.cloneNode(true) as SVGElement);
  return svg;
}

function draw(svg: SVGElement, [name, label, className]: Look): void {
  const attributes = {
    class: `icon ${className}`,
    "data-icon": name,
    role: label && "img",
    "aria-label": label,
    "aria-hidden": label ? "" : "true",
  };
  for (const [key, value] of Object.entries(attributes)) {
    if (value) svg.setAttribute(key, value);
    else svg.removeAttribute(key);
  }
  drawPath(svg);
  if (!loaded[name]) void load(name);
}

function drawPath(svg: SVGElement): void {
  const drawing = loaded[svg.dataset.icon ?? ""];
  svg.firstElementChild?.setAttribute("d", drawing ?? "");
  if (drawing) undrawn.delete(svg);
  else undrawn.add(svg);
}

const iconOf = directive(Icon);

/** Returns an icon. It needs a label if there is no text beside it. */
export const icon = (name: IconName, label = "", className = ""): DirectiveResult =>
  iconOf(name, label, className);

/**
 * Returns the icon that a text of style classes names, such as "icon-percent red_icon". All classes
 * of the text are kept.
 */
export function classIcon(classes: string, label?: string): DirectiveResult | typeof nothing {
  const name = classes.split(" ").find((part) => /^icon?-/.test(part));
  return name ? icon(name as IconName, label, classes) : nothing;
}

async function load(name: IconName): Promise<void> {
  loading ??= Promise.all([
    import("./home").then(({ home }) => addDrawings(home)),
    import("./later").then(({ later }) => addDrawings(later)),
  ]);
  try {
    await loading;
    if (!loaded[name]) reportError(new Error(`The icon "${name}" has no drawing`));
  } catch {
    loading = undefined;
  }
}
