import { B64decode, B64encode } from "@/lib/util";
import { loadSecret, removeSecret, saveSecret } from "@/platform/secrets";
import { whenHubEnds } from "@/services/session/lifetime";
import { pincodeService } from "@/services/session/pincode_service";

const name = "nestData";

/** The token that the thermostats' maker gives out when the user signs in. */
export interface NestToken {
  token: string;
  expiresIn: string | number;
  receivedTime: string;
}

/** Stores a token that the server couldn't process, so that the next attempt sends it again. */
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

/** Deletes the token at a logout or hub switch, since it belongs to one user and one hub. */
export function startTokenCare(): void {
  // The app may have been closed in the middle of the last user's logout.
  if (pincodeService.navigatedFromLogin) void forgetToken();
  whenHubEnds(() => void forgetToken());
}
