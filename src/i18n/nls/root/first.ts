import { atLogin } from "./at_login";
import { shellPopups } from "./shell_popups";
import { account } from "./top_level/account";
import { buttons } from "./top_level/buttons";
import { pin } from "./top_level/pin";
import { shell } from "./top_level/shell";

/**
 * The English texts that the app may show before a server has answered: those of the login, of the
 * PIN lock and of anything else that can appear at the start. The other texts are loaded later.
 */
export const firstTexts = {
  ...account,
  ...buttons,
  ...pin,
  ...shell,
  ...shellPopups,
  ...atLogin,
};
