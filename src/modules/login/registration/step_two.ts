/*
 * Shows the second page of the registration wizard, where each of two rows leads on to its own
 * path. The row for a new user first loads the terms and moves on only if that succeeds, while the
 * row for an existing user changes the address at once. An info button on each row opens an
 * explanation. The arrow on the page and the app's back button share one handler, so both lead to
 * the first step.
 */
import { type Markup, View } from "@/base/view";
import { type Content, iconButton, list, listRow } from "@/common/templates";
import { getText, texts } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { fromHere } from "@/lib/screen_router";
import { appState } from "@/services/navigation/app_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { withSpinner } from "@/services/requests/waits";
import { getEula } from "@/services/settings/terms";
import { goTo, wizardPage } from "./wizard_page";

const back = goTo("#ftrStepOne");

/** Asks whether the hub's owner already has an account. */
export default class AccountChoice extends View {
  override className(): string {
    return "page-wrapper";
  }

  override onShow(): void {
    this.listenTo(appState, "app:backButton", back);
  }

  override template(): Markup {
    const { newUser, existingUser, userType } = texts.ftr;
    return wizardPage({
      step: 2,
      title: userType,
      onBack: back,
      content: list([
        this.#row(newUser, "newUserPopup", () => void this.#readTerms()),
        this.#row(existingUser, "existingUserPopup", goTo("#ftrRegisterExisting")),
      ]),
    });
  }

  #row(title: string, popup: "newUserPopup" | "existingUserPopup", onTap: () => void): Content {
    const appName = runtimeService.get("productName") ?? "";
    const explain = () =>
      showMessage({
        ...texts.ftr[popup],
        message: getText(["ftr", popup, "message"], { appName }),
      });
    return listRow({
      title,
      icon: popup === "newUserPopup" ? "account" : "users",
      chevron: true,
      onTap,
      after: iconButton("info", `${title}?`, { onTap: explain }),
    });
  }

  async #readTerms(): Promise<void> {
    // This has to be taken before the wait, because the user may have gone to another screen by
    // the time the terms are loaded.
    const here = fromHere();
    const isLoaded = await withSpinner(() => getEula(true));
    if (isLoaded) here.goTo("#eulaAndPrivacyNoticeGeneric");
  }
}
