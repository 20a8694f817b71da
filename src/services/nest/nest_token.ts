import { B64decode, B64encode } from "@/lib/util";
import { loadSecret, removeSecret, saveSecret } from "@/platform/secrets";
import { whenHubEnds } from "@/services/session/lifetime";

const name = "nestData";

/** What the thermostats' maker gave for the user's sign-in. */
export interface NestToken {
  token: string;
  expiresIn: string | number;
  receivedTime: string;
}

/** One that the server couldn't take is sent again with the next attempt. */
export const keepToken = (token: NestToken): Promise<void> =>
  saveSecret(name, B64encode(JSON.stringify(token)));

export async function readKeptToken(): Promise<NestToken | undefined> {
  const text = await loadSecret(name);
  try {
    return text ? JSON.parse(B64decode(text)) : undefined;
  } catch {
    return undefined;
  }
}

export const forgetToken = (): Promise<void> => removeSecret(name);

/** It belongs to one user and one hub. */
export function startTokenCare(): void {
  whenHubEnds(() => void forgetToken());
}
