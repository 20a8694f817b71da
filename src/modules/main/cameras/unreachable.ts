import { button, type Content, emptyList, type IconName } from "@/common/templates";
import { texts } from "@/i18n/manager";

/** In place of what a camera didn't tell. */
export const unreachable = (icon: IconName, retry: () => unknown): Content =>
  emptyList({
    icon,
    title: texts.ipCameraErrors.IpCameraConnectionFailed.message,
    action: button(texts.popupRetry, { onTap: retry }),
  });
