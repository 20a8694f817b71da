/** How the provider's script reports on a field: the card's number, its end or its code. */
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

/** What the provider tells of a card that it has taken. */
interface Card {
  ccType?: string;
  last4Digits?: string;
  exp?: string;
}

/** The payment provider's script, which alone sees the card. */
interface CardFields {
  hostedPaymentFieldsCreation(token: string, options: CardFieldOptions): void;
  submitCredentials(done: (card: Card) => void): void;
}

declare global {
  var bluesnap: CardFields | undefined;
}

let loading: Promise<CardFields | undefined> | undefined;

/** Comes from the provider's host, if the build names one. */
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

/** Whether the provider has taken the card. A wrong field is told through its handler instead. */
export async function submitCard(): Promise<boolean> {
  const fields = await loadCardFields();
  if (!fields) return false;
  const card = await new Promise<Card>((resolve) => fields.submitCredentials(resolve));
  return Boolean(card.ccType && card.last4Digits && card.exp);
}
