import { button, type Content, emptyList, type IconName } from "@/common/templates";
import { texts } from "@/i18n/manager";

/** Shown instead of data that a camera didn't send. */
export const unreachable = (icon: IconName, retry: () => unknown): Content =>
  emptyList({
    icon,
    title: texts.ipCameraErrors.IpCameraConnectionFailed.message,
    action: button(texts.popupRetry, { onTap: retry }),
  });
