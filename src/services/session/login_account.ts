import type { Account, Id } from "@/wire/reply";
import { whenSessionEnds } from "./lifetime";

interface LoginAccount extends Account {
  panelId?: Id;
}

const nobody: LoginAccount = { userName: "", password: "" };

let account = nobody;

/** Who is logging in: the terms and the address may be confirmed before there is a session. */
export const getLoginAccount = () => account;

export function setLoginAccount(login: LoginAccount): void {
  account = login;
}

export function unsetCredentialsFromLogin(): void {
  account = nobody;
}

whenSessionEnds(unsetCredentialsFromLogin);
