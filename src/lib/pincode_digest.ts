import { getSetting } from "./app_properties";

/**
 * Returns the form in which a PIN is stored. All clients of an account have to compute the same.
 */
export async function digestPincode(pincode: string): Promise<string> {
  const text = new TextEncoder().encode((getSetting("pincodeDigestPrefix") ?? "") + pincode);
  const bytes = new Uint8Array(await crypto.subtle.digest("SHA-256", text));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}
