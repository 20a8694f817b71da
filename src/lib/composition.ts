/**
 * Whether a key belongs to a word that is still being composed, as in Japanese. In Safari the key
 * that ends the word comes after the composition, so it can only be recognised by its key code.
 */
export const isComposed = ({ isComposing, keyCode }: KeyboardEvent): boolean =>
  isComposing || keyCode === 229;
