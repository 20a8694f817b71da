/**
 * Stands in for the payment provider's script, with plain inputs instead of its frames. It accepts
 * all card numbers of 16 digits except those that begin with 3, which stand for a type of card that
 * isn't taken. For those that begin with 5, the user has to confirm the purchase in a window of the
 * bank. It runs in the page, so it can't use anything from outside this function.
 */
export function pretendCardFields() {
  interface Handler {
    onFocus(field: string): void;
    onBlur(field: string): void;
    onError(field: string, code: string): void;
    onValid(field: string): void;
  }
  const labels: Record<string, string> = {
    ccn: "Card number",
    exp: "Expiration date",
    cvv: "Security code",
  };
  let handler: Handler | undefined;
  const read = (field: string) =>
    document
      .querySelector<HTMLInputElement>(`[data-bluesnap=${field}] input`)
      ?.value.replace(/\s/g, "") ?? "";
  const findFault = (field: string) => {
    const value = read(field);
    if (field === "exp") return /^(0[1-9]|1[0-2])\/\d\d$/.test(value) ? undefined : "003";
    if (field === "cvv") return /^\d{3,4}$/.test(value) ? undefined : "002";
    if (!/^\d{16}$/.test(value)) return "001";
    return value.startsWith("3") ? "22013" : undefined;
  };
  const validate = (field: string) => {
    const fault = findFault(field);
    if (fault) handler?.onError(field, fault);
    else handler?.onValid(field);
    return !fault;
  };
  const askBank = (confirm: () => void) => {
    const bank = document.createElement("button");
    bank.textContent = "Confirm to the bank";
    bank.style.cssText = "position: fixed; inset: 40% 10%; z-index: 1000; background: white";
    bank.addEventListener("click", () => {
      bank.remove();
      confirm();
    });
    document.body.append(bank);
  };
  Object.assign(globalThis, {
    bluesnap: {
      hostedPaymentFieldsCreation(
        _token: string,
        options: {
          onFieldEventHandler: Handler;
          expPlaceHolder: string;
          style: { input?: { color?: string } };
        },
      ) {
        handler = options.onFieldEventHandler;
        for (const place of document.querySelectorAll<HTMLElement>("[data-bluesnap]")) {
          const field = place.dataset.bluesnap ?? "";
          const input = document.createElement("input");
          input.inputMode = "numeric";
          input.style.color = options.style.input?.color ?? "";
          input.ariaLabel = labels[field] ?? field;
          input.placeholder = field === "exp" ? options.expPlaceHolder : "";
          input.addEventListener("focus", () => handler?.onFocus(field));
          input.addEventListener("blur", () => {
            handler?.onBlur(field);
            if (input.value) validate(field);
          });
          place.replaceChildren(input);
        }
      },
      submitCredentials(done: (card: object) => void) {
        const isGood = Object.keys(labels).map(validate).every(Boolean);
        const card = { ccType: "VISA", last4Digits: read("ccn").slice(-4), exp: read("exp") };
        if (!isGood) return;
        if (read("ccn").startsWith("5")) askBank(() => done(card));
        else setTimeout(() => done(card), 300);
      },
    },
  });
}
