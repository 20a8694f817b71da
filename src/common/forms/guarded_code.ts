import type { AnyView } from "@/base/view";
import { type FieldOptions, iconButton } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { onPause } from "@/platform/app_life";
import { pincodeService } from "@/services/session/pincode_service";

const dot = "•";

export const toDots = (code: string): string => dot.repeat(code.length);

/**
 * A stored code that disarms the house, on the screen that changes it. If disarming needs the PIN,
 * reading the code does, too: until the PIN is entered, the field shows dots, which disappear when
 * the user types. It shows dots again once the phone was put away, since somebody else may pick it
 * up.
 */
export class GuardedCode {
  readonly #screen: AnyView;
  /** Whether the code may be shown: the user has entered the PIN, or doesn't need it. */
  isOpen = false;
  /** Whether the user has typed something in place of the dots. */
  isReplaced = false;
  readonly #isEdited: () => boolean;

  /** `isEdited` returns whether the field contains another code than the stored one. */
  constructor(screen: AnyView, isEdited: () => boolean) {
    this.#screen = screen;
    this.#isEdited = isEdited;
    screen.whenRemoved(onPause(() => this.#hide()).remove);
  }

  /**
   * Hides the stored code. A code that the user has typed stays, and counts from now on as typed in
   * place of the dots: the two codes are compared only here, where the user has entered the PIN.
   * Otherwise somebody who tries codes would see the right one turn into dots.
   */
  #hide(): void {
    if (!this.isOpen || !pincodeService.protectsDisarming()) return;
    this.isOpen = false;
    this.isReplaced = this.#isEdited();
    this.#screen.render();
  }

  /** Asks for the PIN if disarming needs it. Shows the code if the user may disarm. */
  async mayDisarm(): Promise<boolean> {
    const mayDisarm = await pincodeService.mayDisarm();
    if (!mayDisarm || this.#screen.isRemoved) return false;
    this.isOpen = true;
    this.#screen.render();
    return true;
  }

  /**
   * Shows the code. The lock's button then disappears, and the focus with it. If the button was
   * pressed with a key or a screen reader (`detail` is 0), the field gets the focus. After a tap it
   * doesn't, since that would open the phone's keyboard.
   */
  async #show({ detail }: MouseEvent, name: string): Promise<void> {
    if ((await this.mayDisarm()) && detail === 0) this.#screen.find(`#${name}`)?.focus();
  }

  /** Call it when the field contains the stored code again, which has to be hidden like before. */
  restore(): void {
    this.isReplaced = false;
  }

  /**
   * Returns the options of the code's field. `onInput` gets what the user types, but never the
   * dots.
   */
  cover<Options extends FieldOptions>(stored: string | undefined, options: Options): Options {
    const isSecret = pincodeService.protectsDisarming() && /[1-9]/.test(stored ?? "");
    if (!isSecret || this.isOpen || this.isReplaced) return options;
    const { maxLength, onInput } = options;
    return {
      ...options,
      value: toDots(stored ?? ""),
      // The dots must not use up the length that the new code needs.
      maxLength: undefined,
      action: iconButton("icon-ic_lock", getText("pincodeTitle"), {
        onTap: (event) => void this.#show(event as MouseEvent, options.name),
      }),
      onInput: (text: string) => {
        this.isReplaced = true;
        onInput?.(text.replaceAll(dot, "").slice(0, maxLength));
        this.#screen.render();
      },
    };
  }
}
