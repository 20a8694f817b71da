/**
 * A field of the card form, as the provider's script calls it: the card's number, its expiry date
 * or its security code.
 */
export type CardField = "ccn" | "exp" | "cvv";

export interface CardFieldOptions {
  onFieldEventHandler: {
    onFocus(field: CardField): void;
    onBlur(field: CardField): void;
    onError(field: CardField, code: string): void;
    onType(field: CardField): void;
    onValid(field: CardField): void;
  };
  style: Record<string, Record<string, string>>;
  ccnPlaceHolder: string;
  cvvPlaceHolder: string;
  expPlaceHolder: string;
  expDropDownSelector: boolean;
}

/** What the provider returns about a card that it has accepted. */
interface Card {
  ccType?: string;
  last4Digits?: string;
  exp?: string;
}

/** The payment provider's script. The card's data is visible to this script only. */
interface CardFields {
  hostedPaymentFieldsCreation(token: string, options: CardFieldOptions): void;
  submitCredentials(done: (card: Card) => void): void;
}

declare global {
  var bluesnap: CardFields | undefined;
}

let loading: Promise<CardFields | undefined> | undefined;

/**
 * Loads the provider's script. Resolves to `undefined` if that fails or the build names no address.
 */
export function loadCardFields(): Promise<CardFields | undefined> {
  if (globalThis.bluesnap) return Promise.resolve(globalThis.bluesnap);
  loading ??= new Promise((resolve) => {
    const { VITE_CARD_FIELDS_SCRIPT } = import.meta.env;
    if (!VITE_CARD_FIELDS_SCRIPT) return resolve(undefined);
    const script = document.createElement("script");
    script.src = VITE_CARD_FIELDS_SCRIPT;
    script.addEventListener("load", () => resolve(globalThis.bluesnap));
    script.addEventListener("error", () => {
      loading = undefined;
      resolve(undefined);
    });
    document.head.append(script);
  });
  return loading;
}

/**
 * Sends the card to the provider. Resolves to whether it was accepted. If a field is wrong, the
 * field's `onError` is called instead.
 */
export async function submitCard(): Promise<boolean> {
  const fields = await loadCardFields();
  if (!fields) return false;
  const card = await new Promise<Card>((resolve) => fields.submitCredentials(resolve));
  return Boolean(card.ccType && card.last4Digits && card.exp);
}
