/*
 * Draws four slides about preparing a device, with a button below them that leads on to the
 * registration. The options decide once whether it is a hub or a repeater, and with that the
 * title, the pictures, the last step's text and the next address. The carousel knows which slide
 * is shown. `template()` asks it for the button's label and look, and `onRender()` then lets it
 * follow the new markup.
 */
import { html, nothing } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { Carousel } from "@/common/carousel";
import { button, type Content, type IconName, icon, page } from "@/common/templates";
import { texts } from "@/i18n/manager";
import type { ScreenOptions } from "@/lib/screen_router";
import { openWebPage } from "@/platform/web_page";
import { runtimeService } from "@/services/phone/runtime_service";

interface Options extends ScreenOptions {
  isRepeaterView?: boolean;
}

/** Shows how a new hub or repeater is prepared for its registration. */
export default class RegistrationTutorial extends View<Options> {
  /**
   * Without the option, the tutorial is about a hub.
   */
  readonly #isRepeater = this.options.isRepeaterView ?? false;
  readonly #carousel = new Carousel(this);

  override className(): string {
    return "page-wrapper";
  }

  override template(): Markup {
    const { tutorial } = texts.ftr;
    const title = this.#isRepeater ? tutorial.repeaterViewTitle : tutorial.setupHub;
    const slides = this.#slides();
    // `shown` counts from 0, so with four slides the last one is 3. Until then, the button offers
    // to skip the tutorial.
    const isLast = this.#carousel.shown === slides.length - 1;
    // Without an address in the settings, there is no button for the video. A repeater's tutorial
    // has none in any case.
    const video = runtimeService.get("FTRTutorialVideoUrl");
    return page({
      title,
      onBack: () => PubSubService.publish("routeBack"),
      content: html`<div class="wizard-slides">${this.#carousel.draw(slides, title)}</div>
        <div class="btn-container-bottom">
          ${
            video && !this.#isRepeater
              ? button(tutorial.installationVideo, {
                  kind: "secondary",
                  icon: "play",
                  onTap: () => openWebPage(video),
                })
              : nothing
          }
          ${button(isLast ? tutorial.registerNow : tutorial.skipTutorial, {
            // Only the last slide's button stands out, so that the user looks at all slides.
            kind: isLast ? "primary" : "quiet",
            href: this.#isRepeater ? "#registerRepeater" : "#ftrStepOne",
          })}
        </div>`,
    });
  }

  override onRender(): void {
    this.#carousel.follow();
  }

  #slides(): Content[] {
    const { tutorial } = texts.ftr;
    const unit: IconName = this.#isRepeater ? "icon-ic_repeater" : "icon-ic_hub";
    // The order here is the order of the slides and gives them their numbers. A further step needs
    // no other change, as the last slide is found by the length of the list.
    const steps: [IconName, string][] = [
      ["icon-full", tutorial.step1Descr],
      ["plug", tutorial.step2Descr],
      ["check", tutorial.step3Descr],
      ["barcode", this.#isRepeater ? tutorial.step4DescrRepeater : tutorial.step4Descr],
    ];
    // A tap anywhere on a slide shows the next one. The numbers start at 1, the index at 0.
    return steps.map(
      ([part, text], index) =>
        html`<div class="wizard-slide" @click=${() => this.#carousel.showNext()}>
          <div class="wizard-figure">${icon(unit)}<span>${icon(part)}</span></div>
          <p class="wizard-number">${index + 1}</p>
          <p class="wizard-text">${text}</p>
        </div>`,
    );
  }
}
