import { html } from "lit-html";
import { type Entries, type FormField, FormScreen } from "@/common/forms/form_screen";
import { type Content, icon } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { appState } from "@/services/navigation/app_state";

type Name = "serial";

const serialLength = 8;

/** Asks for the serial number of a hub or repeater. It can be submitted once it is complete. */
export abstract class SerialForm extends FormScreen<Name> {
  #serial = "";
  #error = "";

  abstract instruction(): string;
  /** Resolves to the error message if the serial number is refused. */
  abstract submit(serial: string): Promise<string | undefined>;
  abstract back(): void;

  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    this.listenTo(appState, "app:backButton", this.back);
    this.find("input")?.focus();
  }

  override fields(): FormField<Name>[] {
    return [
      {
        name: "serial",
        label: texts.ftr.serial,
        maxLength: serialLength,
        isSerial: true,
        value: this.#serial,
        error: this.#error,
        onInput: (serial) => {
          this.#serial = serial;
          this.#error = "";
          this.render();
        },
      },
    ];
  }

  override rest(): Content {
    return html`<div class="serial-label">
      <span class="serial-plate" aria-hidden="true">
        <span>${texts.ftr.serial}</span>${icon("barcode")}
      </span>
      <p class="muted">${this.instruction()}</p>
    </div>`;
  }

  override submitLabel(): string {
    return texts.ftr.next;
  }

  /** A keyboard that composes words may let more characters through. Then `check` marks the field. */
  override canSave(): boolean {
    return this.#serial.length >= serialLength;
  }

  override check({ serial }: Entries<Name>): readonly Name[] {
    if (serial.length === serialLength && serial.trim() === serial) return [];
    this.find("input")?.focus();
    return ["serial"];
  }

  override async save({ serial }: Entries<Name>): Promise<readonly Name[]> {
    this.#error = (await this.submit(serial)) ?? "";
    return this.#error ? ["serial"] : [];
  }
}
