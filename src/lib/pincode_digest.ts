import { getSetting } from "./app_properties";

/** The form in which a PIN is stored. Every client of an account makes the same of it. */
export async function digestPincode(pincode: string): Promise<string> {
  const text = new TextEncoder().encode((getSetting("pincodeDigestPrefix") ?? "") + pincode);
  const bytes = new Uint8Array(await crypto.subtle.digest("SHA-256", text));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}
