/*
 * Tells the user that the plan lacks a feature. With a distributor, the general message is a
 * dialog that leads to the plan screen; without one, it is a plain message whose text depends on
 * the feature and on what the user may do. HD cameras take a path of their own, where a build
 * setting chooses between a popup with a link and the plain message.
 */
import { getText } from "@/i18n/manager";
import { showMessage } from "@/lib/messages";
import { openPopup } from "@/lib/popups";
import { fromHere } from "@/lib/screen_router";
import { navigationState } from "@/services/navigation/navigation_state";
import { runtimeService } from "@/services/phone/runtime_service";
import { panelServicePackage } from "./panel_service_package";

interface LimitationOptions {
  /** The name of what can't be used, for the message. */
  featureName?: string;
  /** Whether to go back when the user closes the message. */
  routeBack?: boolean;
}

interface Message {
  title: string;
  message: string;
}

/**
 * Shows that the plan doesn't include something. If the user can buy another plan in the app, the
 * popup leads to the plan screen.
 */
export function displayFeaturesLimitationsMessage(options: LimitationOptions = {}): void {
  if (!panelServicePackage.get("distributorId")) {
    tell(chooseMessage(options.featureName), options);
    return;
  }
  // If navigation is blocked, `leaveFor` asks first, and the plan screen opens only after the user
  // has accepted that question too.
  const showPlans = () => navigationState.leaveFor("#servicePackage");
  openPopup("dialog", showPlans, undefined, {
    modelParams: {
      title: getText("serviceFeatureLimitedTitle"),
      message: getText("serviceFeatureLimitedDistributor"),
      buttonCancel: getText("popupCancel"),
      buttonOk: getText("popupUpgrade"),
    },
  });
}

export function displayFeaturesLimitationsMessageHDCamera(options: LimitationOptions = {}): void {
  const { featureName = "" } = options;
  if (runtimeService.get("isServicePackagePopupUrlEnabled")) {
    openPopup("messageWithLink", undefined, undefined, { featureName });
  } else {
    tell(notSupported(featureName), options);
  }
}

function tell(message: Message, { routeBack }: LimitationOptions): void {
  // `fromHere()` runs when the message opens, which ties `goBack` to that screen. If another
  // screen has opened by the time the message is closed, nothing goes back.
  showMessage(message, routeBack ? fromHere().goBack : undefined);
}

function chooseMessage(featureName?: string): Message {
  // Compares translated texts, so a caller has to pass the text of `featureLimitUsersNumber`
  // itself.
  const isAboutUsers = featureName === getText("featureLimitUsersNumber");
  if (isAboutUsers && panelServicePackage.getMaxAllUsersRestriction() > 1) {
    return {
      title: getText(["maximumReached", "title"]),
      message: getText(["maximumReached", "message"]),
    };
  }
  // A named feature wins over the user's rights, which matter only if no name is given.
  if (featureName) return notSupported(featureName);
  return panelServicePackage.isActionAllowed("AllowServicePackageUpgrade")
    ? { title: getText("serviceFeatureLimitedTitle"), message: getText("serviceFeatureLimited") }
    : { title: getText("roleFeatureLimitedTitle"), message: getText("roleFeatureLimited") };
}

function notSupported(featureName: string): Message {
  return {
    title: getText("serviceFeatureLimitedTitle"),
    message: getText("serviceFeatureNameLimited", { featureName }),
  };
}
