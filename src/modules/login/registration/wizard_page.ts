import { html, type TemplateResult } from "lit-html";
import { type Content, fitted, page, stepMarks } from "@/common/templates";
import { texts } from "@/i18n/manager";

interface WizardPage {
  /** The number of the present step. */
  step: 1 | 2 | 3 | 4;
  title: Content;
  onBack?: () => void;
  content: Content;
}

const steps = 4;

/** Returns the page of one step of the registration. */
export function wizardPage({ step, title, onBack, content }: WizardPage): TemplateResult {
  return page({
    title: texts.ftr.registarion,
    onBack,
    content: html`${stepMarks(step, steps)}
      <h2 class="wizard-title">${fitted(title)}</h2>
      ${content}`,
  });
}

export const goTo = (address: string) => () => {
  location.hash = address;
};
