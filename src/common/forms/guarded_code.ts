import type { AnyView } from "@/base/view";
import { type FieldOptions, iconButton } from "@/common/templates";
import { getText } from "@/i18n/manager";
import { pincodeService } from "@/services/session/pincode_service";

const dot = "•";

export const toDots = (code: string): string => dot.repeat(code.length);

/**
 * A stored code that disarms, on the screen that changes it. Where disarming asks for the PIN, so does
 * reading the code: until then it stands as dots, which the first key takes away.
 */
export class GuardedCode {
  readonly #screen: AnyView;
  /** The owner has said so with the PIN, or nobody has to. */
  isOpen = false;
  /** Something was typed in place of the dots. */
  isReplaced = false;

  constructor(screen: AnyView) {
    this.#screen = screen;
  }

  /** `mayDisarm`, for this screen. The code is no secret any more once it has said yes. */
  async mayDisarm(): Promise<boolean> {
    const mayDisarm = await pincodeService.mayDisarm();
    if (!mayDisarm || this.#screen.isRemoved) return false;
    this.isOpen = true;
    this.#screen.render();
    return true;
  }

  /**
   * The lock's button goes once the code is shown, and the focus with it. After a key or a screen reader
   * pressed it (`detail` is 0) the field gets the focus; after a tap that would open the phone's keyboard.
   */
  async #show({ detail }: MouseEvent, name: string): Promise<void> {
    if ((await this.mayDisarm()) && detail === 0) this.#screen.find(`#${name}`)?.focus();
  }

  /** The code stands in its field as it is stored again. */
  restore(): void {
    this.isReplaced = false;
  }

  /** The options of its field. What is typed there goes to `onInput`, the dots never do. */
  cover<Options extends FieldOptions>(stored: string | undefined, options: Options): Options {
    const isSecret = pincodeService.protectsDisarming() && /[1-9]/.test(stored ?? "");
    if (!isSecret || this.isOpen || this.isReplaced) return options;
    const { maxLength, onInput } = options;
    return {
      ...options,
      value: toDots(stored ?? ""),
      // Beside the dots there has to be room for what takes their place.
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
