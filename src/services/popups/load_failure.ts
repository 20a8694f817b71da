import { getText } from "@/i18n/first_texts";
import { askIn, showMessage } from "@/lib/messages";
import { runtimeService } from "@/services/phone/runtime_service";

const describe = (error: string) => ({
  title: getText(["popupDeviceReadyFailed", "title"]),
  message: getText(["popupDeviceReadyFailed", "message"], {
    appName: runtimeService.get("applicationName") ?? "",
    error,
  }),
});

/** Says that the app couldn't start, with a button that reloads the page. */
export function displayDeviceReadyFailedMessage(error: string): void {
  const message = { ...describe(error), button: getText("popupRetry") };
  showMessage(message, () => location.reload());
}

/**
 * Says that a part of the app could not be loaded, and asks whether to try again. If a second try
 * has failed, too, the next one reloads the whole page: a newer version of the app has other file
 * names, and only its own page knows them.
 */
export async function askToRetry(error: unknown, isRepeated: boolean): Promise<boolean> {
  const text = String(error);
  const cause = /[\w.-]+\.js\b/.exec(text)?.[0] ?? text;
  const isAccepted = await askIn("loadingFailed", {
    modelParams: {
      ...describe(cause),
      buttonOk: getText("popupRetry"),
      buttonCancel: getText("popupCancel"),
    },
  });
  if (isAccepted && isRepeated && navigator.onLine) location.reload();
  return isAccepted;
}
