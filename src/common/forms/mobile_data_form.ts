import { html } from "lit-html";
import type { Markup } from "@/base/view";
import { type Content, sectionHeader, settingRows } from "@/common/templates";
import { texts } from "@/i18n/manager";
import { markup } from "@/i18n/markup";
import { showMessage } from "@/lib/messages";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { explain } from "@/services/requests/explanations";
import type { Outcome } from "@/services/requests/sync";
import {
  getPanelAPN,
  setApnName,
  setApnPassword,
  setApnUser,
  setHubNumbers,
} from "@/services/settings/mobile_data";
import type { FlagReply } from "@/wire/reply";
import { type Entries, type FormField, FormScreen } from "./form_screen";

type Name = "apnName" | "apnUser" | "apnPassword" | "sim" | "serial";

const longestNumber = 20;
const serialLength = 8;

/**
 * The settings with which a hub reaches the mobile network. The user chooses a country and an
 * operator, or types the settings. The server sends them to the hub's SIM card.
 */
export abstract class MobileDataForm<
  Options extends ScreenOptions = ScreenOptions,
> extends FormScreen<Name, Options> {
  /** Whether the fields have their first values. After that, only the user changes them. */
  #isFilled = false;

  /** The addresses of the screens on which the country and the operator are chosen. */
  abstract lists(): { countries: string; operators: string };
  abstract send(sim: string, serial: string): Promise<Outcome<FlagReply>>;
  abstract leave(): void;

  /**
   * Whether the form asks for the hub's serial number. Without a session, the server needs it to
   * find the hub.
   */
  asksForSerial(): boolean {
    return false;
  }

  override events() {
    return {
      "change [name=apnName]": () => this.#changeName(),
      "change [name=apnUser]": () => setApnUser(this.entries.apnUser.trim()),
      "change [name=apnPassword]": () => setApnPassword(this.entries.apnPassword),
      "change [name=sim]": () => setHubNumbers({ sim: this.entries.sim }),
      "change [name=serial]": () => setHubNumbers({ serial: this.entries.serial }),
    };
  }

  /** What the user types here is stored until it is sent, so leaving the screen loses nothing. */
  protected override isEdited(): boolean {
    return false;
  }

  override template(): Markup {
    const { Country, Operator } = getPanelAPN();
    const { countries, operators } = this.lists();
    const askForCountry = () =>
      showMessage({
        title: texts.errors.GeneralError,
        message: texts.errors.countryFirst,
        button: texts.cancel,
      });
    return html`<div class="stack">
      ${settingRows([
        { label: texts.apn.country, value: Country, href: countries },
        {
          label: texts.apn.operator,
          value: Operator,
          ...(Country ? { href: operators } : { onTap: askForCountry }),
        },
      ])}
      ${this.form()}
    </div>`;
  }

  override onRender(): void {
    this.#isFilled = true;
  }

  override fields(): FormField<Name>[] {
    const { ApnName = "", ApnUser = "", ApnPassword = "", sim = "", serial = "" } = getPanelAPN();
    const first = (value: string) => (this.#isFilled ? undefined : value);
    return [
      {
        name: "apnName",
        above: sectionHeader(texts.apn.apnSettings),
        label: texts.apn.apnName,
        isExact: true,
        maxLength: 40,
        value: first(ApnName),
      },
      {
        name: "apnUser",
        label: texts.apn.apnUser,
        isExact: true,
        maxLength: 40,
        value: first(ApnUser),
      },
      {
        name: "apnPassword",
        label: texts.apn.apnPassword,
        secret: "known",
        maxLength: 40,
        value: first(ApnPassword),
        hint: markup(["apn", "apnSettingsInstructions"]),
      },
      {
        name: "sim",
        above: sectionHeader(texts.apn.simCardTitle),
        label: texts.apn.sim,
        type: "tel",
        maxLength: longestNumber,
        value: first(sim),
        hint: markup(["apn", "simCardInstructions"]),
      },
      ...(this.asksForSerial()
        ? [
            {
              name: "serial" as const,
              label: texts.apn.serialNumber,
              maxLength: serialLength,
              isSerial: true,
              value: first(serial),
            },
          ]
        : []),
    ];
  }

  override rest(): Content {
    return html`<p class="muted">${markup(["apn", "sendSmsInstructions"])}</p>`;
  }

  override submitLabel(): string {
    return texts.apn.sendSms;
  }

  override check({ apnName, sim, serial = "" }: Entries<Name>): readonly Name[] {
    const { popups } = texts.apn;
    const number = sim.trim();
    const length = serial.trim().length;
    if (!apnName.trim()) return refuse("apnName", popups.missingApnNamePopup);
    if (!number) return refuse("sim", popups.missingPhoneNumber);
    if (number.length > longestNumber || Number.isNaN(Number(number))) {
      return refuse("sim", popups.PhoneNumberNumeric);
    }
    if (!this.asksForSerial() || length === serialLength) return [];
    return refuse("serial", length ? popups.serialNumberNotValid : popups.missingSerialNumber);
  }

  /** Only the reply's `Value` says whether the message is on its way. */
  override async save({ sim, serial = "" }: Entries<Name>): Promise<undefined> {
    const { isHere } = fromHere();
    const outcome = await this.send(sim.trim(), serial.trim());
    if (outcome.kind !== "reply") return;
    const { apnSuccess, apnFail } = texts.apn.popups;
    if (outcome.reply.Value) showMessage(apnSuccess, () => isHere() && this.leave());
    else explain(outcome, apnFail);
  }

  /** Another access point needs another user name and password, so both fields are emptied. */
  #changeName(): void {
    const { ApnName = "" } = getPanelAPN();
    const name = this.entries.apnName.trim();
    if (name === ApnName) return;
    setApnName(name);
    for (const input of this.el.querySelectorAll<HTMLInputElement>(
      "[name=apnUser], [name=apnPassword]",
    )) {
      input.value = "";
    }
  }
}

function refuse(field: Name, message: Parameters<typeof showMessage>[0]): readonly Name[] {
  showMessage(message);
  return [field];
}
