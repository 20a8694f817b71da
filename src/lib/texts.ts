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
 * Encrypts a text with a key derived from another text. Other phones of the account decrypt it, so
 * the cipher and the format (Base64 of nonce and data) must not change.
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

/** Decrypts a text from `enText`. Fails if the key is wrong or the text is damaged. */
export async function deText(cipherText: string, keyText: string): Promise<string> {
  const bytes = fromBase64(cipherText);
  const data = await crypto.subtle.decrypt(
    { name: "AES-GCM", iv: bytes.subarray(0, ivLength) },
    await makeKey(keyText),
    bytes.subarray(ivLength),
  );
  return new TextDecoder().decode(data);
}

// There are 32 characters, so a random byte picks each of them equally often.
const randomCharacters = "abcdefghijkmnpqrstuvwxyz23456789";

/** Returns a random text that works as a password on every camera. */
export function generateRandomString(length: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(length));
  return Array.from(bytes, (byte) => randomCharacters[byte % randomCharacters.length]).join("");
}
