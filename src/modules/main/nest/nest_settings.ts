/*
 * Shows a sign-in button, a list of homes to choose from, or the connected home. Signing in and
 * choosing a home both end in `#follow`, which either keeps the homes and blocks navigation, or
 * clears both and opens the success popup. A change in the account service clears them too, as
 * soon as its data has a connected home. The block is held under the view's `cid` and goes
 * together with the list, at the latest when the screen is removed.
 */
import { html } from "lit-html";
import { type Markup, View } from "@/base/view";
import {
  button,
  type Content,
  classIcon,
  emptyList,
  list,
  listRow,
  sectionHeader,
} from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { ask } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import type { ScreenOptions } from "@/lib/screen_router";
import { externalPartyAccountsService } from "@/services/hub/external_party_accounts_service";
import { navigationState } from "@/services/navigation/navigation_state";
import {
  connectToNestAccount,
  disconnectFromNestAccount,
  getConnectedNestHome,
  type SignIn,
  selectNestHome,
} from "@/services/nest/nest_account_service";
import { tellNestError } from "@/services/nest/nest_messages";
import { runtimeService } from "@/services/phone/runtime_service";
import type { NestHome } from "@/wire/external_parties";

/**
 * Has to match the address under which the screen is registered, with a "#" in front, since it's
 * compared with `location.hash`.
 */
const inDeviceList = "#controls/nestDetails";

/** Connects the hub to an account for cloud thermostats, and disconnects it. */
export default class NestSettings extends View<ScreenOptions> {
  /** The homes of which the user has to choose one. */
  #homes: readonly NestHome[] = [];
  /** The server has disconnected the account, which the next poll will show. */
  #hasLeft = false;

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(externalPartyAccountsService, "change", () => {
      this.#hasLeft = false;
      // Other changes may arrive while the user is still choosing, so the list stays until a home
      // is connected.
      if (getConnectedNestHome()) this.#clearHomes();
      this.renderSoon();
    });
    // Without this, the block would outlast the screen and hold up later navigation.
    this.whenRemoved(() => this.#clearHomes());
  }

  override template(): Markup {
    const home = this.#hasLeft ? undefined : getConnectedNestHome();
    if (home) return html`${this.#connected(home.NestName)}`;
    return html`${this.#homes.length ? this.#choice() : this.#signIn()}`;
  }

  #signIn(): Content {
    const { nestAccount } = texts;
    const productName = runtimeService.get("productName") ?? "";
    return emptyList({
      icon: "icon-sts_home",
      title: getText(["nestAccount", "accountConnectScreenText1"], { productName }),
      text: nestAccount.accountConnectScreenText,
      action: button(nestAccount.accountConnectScreenButton, { onTap: () => this.#connect() }),
    });
  }

  #choice(): Content {
    return [
      sectionHeader(texts.nestAccount.accountSelectNestHome),
      list(
        this.#homes.map((home) =>
          listRow({
            picture: classIcon("icon-sts_home"),
            title: home.NestName,
            onTap: async () => this.#follow(await selectNestHome(home, this.removal)),
          }),
        ),
      ),
    ];
  }

  #connected(name: string): Content {
    const { accountDisconnectScreenText1, accountDisconnectScreenButton } = texts.nestAccount;
    // Under the address of the device list the screen only names the home. The button to
    // disconnect is left to the other address.
    return emptyList({
      icon: "icon-sts_home",
      title: html`${accountDisconnectScreenText1}<br />${name}`,
      action:
        location.hash === inDeviceList
          ? undefined
          : button(accountDisconnectScreenButton, { onTap: () => this.#disconnect() }),
    });
  }

  async #connect(): Promise<void> {
    this.#follow(await connectToNestAccount(this.removal));
  }

  #follow(outcome: SignIn | undefined): void {
    // Without an outcome the screen stays as it is. After removal nothing may be blocked any more,
    // because the clean-up has already run and wouldn't lift the block.
    if (!outcome || this.isRemoved) return;
    if ("homes" in outcome) {
      navigationState.blockNavigation({ key: this.cid });
      this.#homes = outcome.homes;
      // With an empty list, the template falls back to the sign-in button, so the message is what
      // tells the user why there's nothing to choose.
      if (!outcome.homes.length) tellNestError("noNestHomes");
    } else {
      this.#clearHomes();
      openPopup(
        "nestSuccessConnectPopup",
        () => {
          location.hash = "#dashboard";
        },
        undefined,
        { noNestDevices: !outcome.hasThermostats },
      );
    }
    this.render();
  }

  #clearHomes(): void {
    this.#homes = [];
    navigationState.removeNavigationBlock(this.cid);
  }

  async #disconnect(): Promise<void> {
    const isSure = await ask({
      title: texts.nestAccount.title,
      message: texts.nestAccount.popups.accountDeleteConfirmationMessage,
      cancel: getText("popupNo"),
      ok: getText("popupYes"),
    });
    // The order matters: the request is only sent after a "yes", and the screen only changes if
    // the request succeeded and the screen is still there.
    if (!isSure || !(await disconnectFromNestAccount()) || this.isRemoved) return;
    this.#hasLeft = true;
    this.render();
  }
}
