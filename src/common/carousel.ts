import type { EmblaCarouselType } from "embla-carousel";
import { html, nothing } from "lit-html";
import { reportError } from "@/base/report_error";
import type { AnyView } from "@/base/view";
import type { Content } from "./templates";

/**
 * Shows one of several slides. The user changes it by swiping or with the marks below. Call
 * `follow` each time the screen is drawn.
 */
export class Carousel {
  readonly #screen: AnyView;
  #el: HTMLElement | undefined;
  #swiper: EmblaCarouselType | undefined;
  #shown = 0;

  /** The index of the slide in view. */
  get shown(): number {
    return this.#shown;
  }

  constructor(screen: AnyView) {
    this.#screen = screen;
    screen.whenRemoved(() => this.#swiper?.destroy());
  }

  /** Shows the next slide, if there is one. */
  showNext(): void {
    this.#swiper?.scrollNext();
  }

  draw(slides: readonly Content[], label: string): Content {
    return html`<section class="carousel" aria-label=${label} @pointerdown=${() => this.follow()}>
      <div class="carousel-slides">
        ${slides.map((slide) => html`<div class="carousel-slide">${slide}</div>`)}
      </div>
      ${
        slides.length > 1
          ? html`<div class="carousel-marks">
              ${slides.map(
                (_slide, index) =>
                  html`<button
                    type="button"
                    aria-label="${index + 1} / ${slides.length}"
                    aria-current=${index === this.#shown ? "true" : nothing}
                    @click=${() => this.#swiper?.scrollTo(index)}
                  ></button>`,
              )}
            </div>`
          : nothing
      }
    </section>`;
  }

  follow(): void {
    const el = this.#screen.find(".carousel") ?? undefined;
    if (el === this.#el) return;
    this.#el = el;
    this.#swiper?.destroy();
    this.#swiper = undefined;
    if (el) void this.#load(el);
  }

  async #load(el: HTMLElement): Promise<void> {
    const library = await import("embla-carousel").catch(reportError);
    if (el !== this.#el || this.#screen.isRemoved) return;
    if (!library) {
      // Lets the next drawing or touch load the library again.
      this.#el = undefined;
      return;
    }
    const { default: createSwiper } = library;
    const swiper = createSwiper(el, { container: ".carousel-slides", startIndex: this.#shown });
    swiper.on("select", () => {
      this.#shown = swiper.selectedScrollSnap();
      this.#screen.render();
    });
    this.#swiper = swiper;
  }
}
