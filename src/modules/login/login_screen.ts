/*
 * Draws the login form in one of three modes and turns what the user does there into attempts to
 * log in. The view model holds the mode, the current notice and whether a keyboard is open, and
 * the template reads all three. A submit hands the entries to the mode's function. Its result
 * comes back as the record's "invalid" event, through the handlers for refusal codes, as the login
 * service's "sync" event or by a direct call of the `Voice` methods. Notices from all these ways
 * end in `show()`.
 */
import Backbone from "backbone";
import { html, nothing } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { PubSubService } from "@/base/bus";
import { reportError } from "@/base/report_error";
import { type Markup, View } from "@/base/view";
import { codes } from "@/codes";
import { showRefused } from "@/common/form_guide";
import { explainRefusal } from "@/common/refusals";
import { banner, button, field, iconButton, intro, passwordField } from "@/common/templates";
import { firstTexts, getText } from "@/i18n/first_texts";
import { showMessage } from "@/lib/messages";
import { prefetchHome } from "@/modules/main/prefetch";
import { exitApp } from "@/platform/app_life";
import { onKeyboardChange } from "@/platform/keyboard";
import { appState } from "@/services/navigation/app_state";
import { reportAction } from "@/services/phone/analytics";
import { runtimeService } from "@/services/phone/runtime_service";
import { errorManager } from "@/services/requests/error_manager";
import { loginRecord } from "@/services/session/login_record";
import { loginService, welcomeCodes } from "@/services/session/login_service";
import { pincodeService } from "@/services/session/pincode_service";
import { staffService } from "@/services/session/serviceprovider_staff_service";
import type { Reply } from "@/wire/reply";
import { changeDnsEnabled, openChangeServerPage } from "./change_server";
import { offerResetMail } from "./forgotten_password";
import { type ModeName, modes, type Voice } from "./modes";
import {
  type Entries,
  entryNotices,
  type FieldName,
  type Notice,
  refusals,
  wrongLogin,
  wrongStaffLogin,
} from "./notices";
import { resetForgottenPincode } from "./pincode_reset";

interface State {
  mode: ModeName;
  notice?: Notice;
  hasKeyboard?: boolean;
}

/**
 * In milliseconds, like an event's `timeStamp`.
 */
const longestDoubleTap = 400;

/**
 * The login screen. A double tap on its title leads to the login for the service provider's staff.
 */
export default class LoginScreen extends View implements Voice {
  override viewModel = new Backbone.Model<State>({ mode: "ordinary" });
  /**
   * With this start value, the first tap is infinitely far from the one before. Zero would make a
   * single tap within the page's first 400 ms count as a double tap.
   */
  #lastTitleTap = Number.NEGATIVE_INFINITY;

  override tagName(): string {
    return "main";
  }

  override className(): string {
    return "screen login";
  }

  override onShow(): void {
    pincodeService.initialize();
    // Resets the staff service as well, whose flags may still be set from an earlier visit to this
    // screen.
    this.#changeMode("ordinary");
    this.listenTo(appState, "app:backButton", () => {
      if (this.#mode === "ordinary") exitApp();
      // While a request runs, the spinner covers the page's "Back", and the key does nothing either.
      else if (!this.el.closest("[inert]")) this.#changeMode("ordinary");
    });
    // `listenTo` calls the method with this view as `this`, so it needs no arrow function, unlike
    // the handlers in the template.
    this.listenTo(loginRecord, "invalid", this.#showWrongEntries);
    this.listenTo(loginService, "sync", (reply: Reply) => this.#handleReply(reply));
    // Codes without a notice are registered too, since `#refuse` has something to do for an
    // outdated app.
    for (const [code, notice] of refusals) {
      errorManager.registerHandler(code, this, () => this.#refuse(code, notice));
    }
    const keyboard = onKeyboardChange((hasKeyboard) => this.viewModel.set({ hasKeyboard }));
    this.whenRemoved(keyboard.remove);
    // Only where there is a mouse: on a phone, this would open the keyboard before the user has
    // seen the screen.
    if (matchMedia("(hover: hover)").matches) this.find("input")?.focus();
  }

  /**
   * Takes its texts from `first_texts`, because the router loads the full texts only for the other
   * screens.
   */
  override template(): Markup {
    const { notice } = this.viewModel.attributes as State;
    const { submitLabel, forgotLabel, extraField } = modes[this.#mode];
    const isMarked = (name: FieldName) => notice?.fields?.includes(name);
    // Undefined in the ordinary mode. The field is keyed by its name below, so that a change from
    // "staff" to "reset" creates a new input. Otherwise lit would reuse the element, and a typed
    // account ID would turn up as the hub's serial number.
    const extra = extraField?.();
    return html`<form class="centred" novalidate @submit=${this.#submit} @input=${this.#type}>
      <div class="stack" @focusin=${this.#enterField}>
        ${intro(
          html`<button type="button" @click=${this.#tapTitle}>${getText("loginTitle")}</button>`,
          getText("loginSubTitle"),
          "icon-ic_armaway",
        )}
        ${field({
          name: "email",
          label: getText("loginEmailAddress"),
          type: "email",
          autocomplete: "username",
          isMarked: isMarked("email"),
        })}
        ${passwordField({
          name: "password",
          label: getText("loginPassword"),
          autocomplete: "current-password",
          enterKey: "go",
          isMarked: isMarked("password"),
        })}
        ${extra ? keyed(extra.name, field({ ...extra, isMarked: isMarked(extra.name) })) : nothing}
        ${notice ? banner(getText(notice.text), { tone: notice.isGood ? "info" : "alarm" }) : nothing}
        ${button(getText(submitLabel), { submit: true, wide: true })}
        ${button(getText(forgotLabel), { kind: "quiet", onTap: this.#forgotPassword })}
      </div>
      <div class="login-links">
        ${this.#mode === "ordinary" ? this.#ordinaryLinks() : this.#staffLinks()}
      </div>
    </form>`;
  }

  /**
   * The way to the reset leads through the staff mode. In the reset mode itself, only "Back" is
   * left.
   */
  #staffLinks(): Markup {
    const canReset = this.#mode === "staff" && runtimeService.get("isResetPanelToFactoryEnabled");
    return html`${
      canReset
        ? button(getText(["ftr", "switchToResetPanelToFactoryMode"]), {
            kind: "quiet",
            onTap: () => this.#changeMode("reset"),
          })
        : nothing
    }
    ${button(getText("back"), { kind: "quiet", onTap: () => this.#changeMode("ordinary") })}`;
  }

  #ordinaryLinks(): Markup {
    // The setting is a text, so "false" would count as true without the comparison.
    const canRegister = runtimeService.get("isHubRegistrationEnabled") === "true";
    const canChangeServer = changeDnsEnabled() && !this.viewModel.get("hasKeyboard");
    return html`${
      canRegister
        ? html`<span class="login-links">${button(getText(["ftr", "register"]), {
            kind: "quiet",
            href: "#ftrTutorial",
            onTap: () => reportAction("login_register"),
          })}${iconButton("question", firstTexts().ftr.hubRegistrationPopUp.title, {
            onTap: () => showMessage(firstTexts().ftr.hubRegistrationPopUp),
          })}</span>`
        : nothing
    }
      ${
        canChangeServer
          ? button("Change DNS", { kind: "quiet", onTap: () => void openChangeServerPage() })
          : nothing
      }`;
  }

  get #mode(): ModeName {
    return this.viewModel.get("mode") ?? "ordinary";
  }

  /**
   * Also sets the staff service's flags, since the check of the entries and the mail for a new
   * password depend on them.
   */
  #changeMode(mode: ModeName): void {
    // Both other modes count as staff mode: "reset" sets both flags, "staff" only the first.
    staffService.setIfStaffMode(mode !== "ordinary");
    staffService.setIfResetPanelMode(mode === "reset");
    // The screen doesn't wait for the logout, and a failure is only reported, so the user gets
    // back to the ordinary login in any case.
    if (mode === "ordinary") staffService.logout().catch(reportError);
    // The old notice has to go, as it may be about a field that the new mode doesn't have.
    this.viewModel.set({ mode, notice: undefined });
  }

  #tapTitle = ({ timeStamp }: Event): void => {
    // Taps at 1000 and 1300 ms are 300 ms apart and open the staff login. Taps at 1000 and 1400 ms
    // don't, since the distance has to be below the limit.
    if (timeStamp - this.#lastTitleTap < longestDoubleTap) this.#changeMode("staff");
    this.#lastTitleTap = timeStamp;
  };

  /**
   * Read from the form itself, as the view model doesn't hold the entries. Despite the type,
   * `accountId` and `hubSerialNumber` are undefined in modes that don't show their field.
   */
  get #entries(): Entries {
    const form = this.find<HTMLFormElement>("form");
    return Object.fromEntries(new FormData(form ?? undefined)) as Entries;
  }

  #submit = (event: Event): void => {
    // Without this, the browser would send the form itself and load a new page.
    event.preventDefault();
    // Has to come before the attempt: `explainRefusal` takes any notice it finds as the
    // explanation of the current refusal, so an old one would silence it.
    this.viewModel.unset("notice");
    modes[this.#mode].submit(this.#entries, this);
    reportAction("login_logIn");
  };

  #forgotPassword = (): void => {
    this.viewModel.unset("notice");
    offerResetMail(this.#entries.email, this);
    reportAction("login_forgotPassword");
  };

  #type = (): void => {
    // The notice is about the entries as they were sent, so it no longer fits once one of them
    // changes.
    this.viewModel.unset("notice");
    prefetchHome();
  };

  /**
   * If several entries are wrong, the banner shows the message about the field that has the focus.
   */
  #enterField = ({ target }: Event): void => {
    const { notice } = this.viewModel.attributes as State;
    const { name } = target as HTMLInputElement;
    // If both email and password are empty, the banner first has the password's message. Entering
    // the email field swaps in the text about the email, while both fields stay marked. A focused
    // button or a field without a fault changes nothing.
    const own = this.#wrongEntries().find(({ fields }) => fields?.includes(name as FieldName));
    if (notice && own) this.viewModel.set({ notice: { ...notice, text: own.text } });
  };

  #wrongEntries(): Notice[] {
    // There is no list of errors unless a check has failed, hence the empty default.
    return (loginRecord.validationError ?? []).map(
      (name) => entryNotices[name as keyof typeof entryNotices],
    );
  }

  #showWrongEntries(): void {
    const notices = this.#wrongEntries();
    const last = notices.at(-1);
    // The banner has room for one text, the last one's, but the fields of all notices are marked.
    // For "emailEmpty" and "passwordEmpty", it says that the password is empty and marks both.
    if (last) this.show({ ...last, fields: notices.flatMap(({ fields }) => fields ?? []) });
  }

  show(notice: Notice): void {
    this.viewModel.set({ notice });
    // Draws at once, because the banner has to be in the page before it can be scrolled into view.
    this.render();
    showRefused(this.el);
    // The keyboard may hide the message, and the marked fields alone don't say what is wrong.
    this.find("[role=alert]")?.scrollIntoView({ block: "nearest" });
  }

  explainRefusal(refusal: { reply: object }): void {
    // Inside the method, the bare name means the imported function, so this is no recursion.
    if (!this.viewModel.get("notice")) explainRefusal(refusal);
  }

  #refuse(code: number, notice?: Notice): void {
    if (code === codes.errors.AppIsOutdated) {
      PubSubService.publish("displayStoreApplicationUpdateMessage", false);
    }
    const isStaff = this.#mode !== "ordinary";
    // Compares by identity, so this works only while `refusals` uses the `wrongLogin` object
    // itself and not a copy. For staff, the other notice also marks the account ID or serial
    // number.
    if (notice) this.show(notice === wrongLogin && isStaff ? wrongStaffLogin : notice);
  }

  #handleReply(reply: Reply): void {
    if (welcomeCodes.includes(reply.Response)) {
      // Nothing waits for the new PIN. It needs the email and password of this login, which the
      // record still holds.
      void resetForgottenPincode(loginRecord.attributes);
    } else this.explainRefusal({ reply });
  }
}
