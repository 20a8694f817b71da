function toBase64(bytes: Uint8Array): string {
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(""));
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}

/** Base64 of the text's UTF-8 bytes. */
export function B64encode(text: string): string {
  return toBase64(new TextEncoder().encode(text));
}

export function B64decode(text: string): string {
  return new TextDecoder().decode(fromBase64(text));
}

const ivLength = 12;

async function makeKey(keyText: string): Promise<CryptoKey> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(keyText));
  return crypto.subtle.importKey("raw", digest, "AES-GCM", false, ["encrypt", "decrypt"]);
}

/**
 * Enciphers a text with a key made from another. Phones of one account read each other's texts, so
 * the cipher and its form (Base64 of the nonce and the data) must stay as they are.
 */
export async function enText(text: string, keyText: string): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(ivLength));
  const data = await crypto.subtle.encrypt(
    { name: "AES-GCM", iv },
    await makeKey(keyText),
    new TextEncoder().encode(text),
  );
  return toBase64(new Uint8Array([...iv, ...new Uint8Array(data)]));
}

/** Gives back what `enText` was given. Fails with another key or a damaged text. */
export async function deText(cipherText: string, keyText: string): Promise<string> {
  const bytes = fromBase64(cipherText);
  const data = await crypto.subtle.decrypt(
    { name: "AES-GCM", iv: bytes.subarray(0, ivLength) },
    await makeKey(keyText),
    bytes.subarray(ivLength),
  );
  return new TextDecoder().decode(data);
}

// 32 characters, so that each random byte picks one as often as another.
const randomCharacters = "abcdefghijkmnpqrstuvwxyz23456789";

/** A text that nobody can guess, of characters that every camera takes for a password. */
export function generateRandomString(length: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(length));
  return Array.from(bytes, (byte) => randomCharacters[byte % randomCharacters.length]).join("");
}
