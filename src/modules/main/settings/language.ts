/*
 * Shows the app's language and the notification language as two rows that lead to their choice
 * screens, and applies the pending choices when the user accepts. The choices live in
 * languageChoices, and this screen stores or sends nothing before the accept button is tapped.
 * Accepting stores a new app language at once, sends a new notification language to the server,
 * and then reloads the app or goes back, provided the user is still here.
 */
import Backbone from "backbone";
import { html } from "lit-html";
import { PubSubService } from "@/base/bus";
import { type Markup, View } from "@/base/view";
import { errorText } from "@/common/refusals";
import { button, settingRows } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { fromHere, type ScreenOptions } from "@/lib/screen_router";
import { updateAgent } from "@/services/polling/update_agent";
import { languagesManager } from "@/services/registration/languages_manager";
import { explain } from "@/services/requests/explanations";
import { isAccepted } from "@/services/requests/sync";
import { languageChoices } from "@/services/settings/language_choices";
import { describeChange, hasLevel } from "@/services/users/edited_user";
import { userManager } from "@/services/users/user_manager";
import { editUserToExistingPanel } from "@/services/users/user_requests";
import {
  currentLanguage,
  currentLanguageName,
  offeredLanguages,
  storeLanguage,
} from "./app_languages";

const goBack = () => PubSubService.publish("routeBack");

/**
 * The settings for the app's language and for the language in which the server writes to the user.
 */
export default class LanguageSettings extends View<ScreenOptions> {
  override viewModel = new Backbone.Model({ isBusy: false });

  constructor(options: ScreenOptions) {
    super(options);
    this.listenTo(languagesManager, "getLanguagesCompleted", this.renderSoon);
    this.listenTo(userManager, "change", this.renderSoon);
    // The list is requested only if it isn't there yet. getLanguagesCompleted then causes the
    // redraw that fills in the language's name.
    if (!languagesManager.languagesCode) void languagesManager.recoverData();
    languageChoices.heldBy(this);
  }

  override template(): Markup {
    const { isBusy } = this.viewModel.attributes;
    const language = languagesManager.getLanguageByCode(languageChoices.getNotificationLanguage());
    return html`<div class="stack">
      ${settingRows([
        {
          label: texts.settings.appLanguage,
          value: currentLanguageName(),
          href: offeredLanguages().length > 1 ? "#settings/appLanguage" : undefined,
        },
        {
          label: texts.users.notificationLanguage,
          value: language?.localName,
          href: hasLevel(userManager.getCurrentUser()) ? "#notificationLanguage" : undefined,
        },
      ])}
      <div class="btn-container-bottom">
        ${button(texts.cancel, { kind: "secondary", onTap: goBack })}
        ${button(getText("globalBtnAccept"), { busy: isBusy, onTap: () => void this.#save() })}
      </div>
    </div>`;
  }

  async #save(): Promise<void> {
    // To change the app's language, the page is reloaded, but only after the server has answered.
    // If the user goes to another screen before that, the new language is used from the next start
    // on.
    const isOther = languageChoices.getIsChangeAppLanguage();
    // Stored before any waiting, so the choice survives even if the user leaves the screen or the
    // server refuses the other change.
    if (isOther) storeLanguage(currentLanguage());
    const leave = isOther ? restart : goBack;
    // Taken before the first await, so that isHere refers to the screen on which the user
    // accepted.
    const { isHere } = fromHere();
    const finish = () => isHere() && leave();
    // Without a new notification language there is no answer to wait for, so the screen is left
    // right away.
    if (!languageChoices.getIsChangeNotificationLanguage()) return leave();
    const languageCode = Number(languageChoices.getNotificationLanguage());
    this.viewModel.set({ isBusy: true });
    // The record is read only after catching up, because the request carries the user's role along
    // with the language. With a stale record, a role that has meanwhile gone from 1 to 2 would be
    // sent back as 1.
    const user = (await updateAgent.catchUp()) && userManager.getCurrentUser();
    const change = user && describeChange(user, { languageCode });
    if (!change) {
      finish();
      return;
    }
    const outcome = await editUserToExistingPanel(change);
    if (outcome.kind === "outdated") return;
    this.viewModel.set({ isBusy: false });
    // The choice is settled whether the server accepted or refused it, so accepting again doesn't
    // send it a second time.
    languageChoices.setIsChangeNotificationLanguage(false);
    if (isAccepted(outcome)) {
      // The next change is built from the local record, which would hold the old code until a poll
      // returns the new one.
      userManager.keepChange(user.id, { languageCode });
      finish();
      return;
    }
    // After a refusal the row goes back to the language in the user's record.
    languageChoices.setNotificationLanguage(user.languageCode);
    const { popupErrorTitle: title, popupHttpError } = texts;
    const message = outcome.kind === "reply" ? errorText(outcome.reply) : popupHttpError;
    explain(outcome, { title, message }, finish);
  }
}

/**
 * The address is set first because a reload keeps it: the app comes up again on the dashboard
 * instead of the language screen.
 */
function restart(): void {
  location.hash = "#dashboard";
  location.reload();
}
