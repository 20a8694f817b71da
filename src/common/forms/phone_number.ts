/**
 * Removes from a phone number what address books add to it: blanks, invisible marks, and a "(0)"
 * after the country code, which isn't dialled from abroad. In Italy (39) and San Marino (378) it is,
 * so it stays there. Two hyphens that look like the usual one are replaced by it.
 */
const cleanNumber = (text: string): string =>
  text
    .replace(/[\s\p{Cf}]/gu, "")
    .replace(/[\u2010\u2011]/g, "-")
    .replace(/^(\(?(?:\+|00)?(?!39|378)[1-9]\d{0,2}\)?-?)\(0\)/, "$1");

/**
 * Cleans a phone number that was pasted or filled in, but leaves alone what the user types. If the
 * number is as long as the field allows, the browser may have cut it. Then it also stays as it is,
 * since a cut number must not pass for a whole one. A closing mark shows that nothing was cut.
 */
export function cleanFilledNumber(event: Event): void {
  const input = event.target as HTMLInputElement;
  // Codes are typed on the same keyboard, but their fields have an `inputmode`.
  if (!input.matches("[type=tel]:not([inputmode])")) return;
  const { value, maxLength, selectionEnd } = input;
  const cleaned = cleanNumber(value);
  const mayBeCut = value.length === maxLength && !/[\u202c\u2069]$/.test(value);
  if (isTyped(event) || mayBeCut || cleaned === value) return;
  const cursor = cleanNumber(value.slice(0, selectionEnd ?? undefined)).length;
  input.value = cleaned;
  if (document.activeElement === input) input.setSelectionRange(cursor, cursor);
}

/** Keyboards may insert a few typed characters at once. More are a whole number. */
const fewCharacters = 6;

/** Browsers that fill in a form on their own don't say how, so this looks for the ways of typing. */
function isTyped(event: Event): boolean {
  const { inputType = "", data, isComposing } = event as Partial<InputEvent>;
  if (inputType === "insertText") return (data?.length ?? 0) <= fewCharacters;
  return isComposing || /^(delete|history|insert(From)?Composition)/.test(inputType);
}
