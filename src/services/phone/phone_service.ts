import { codes } from "@/codes";
import { getDevice } from "@/platform/device";
import { runtimeService } from "./runtime_service";

const { None, AndroidPushy, FcmV1 } = codes.phoneTypes;

/** What the server has to know about the phone. */
const fields = {
  /** The server's code for the service that delivers push messages to this phone. */
  phoneType: (): string => {
    const platform = getDevice()?.platform;
    if (!platform) return None;
    const usesPushy = platform === "android" && runtimeService.get("usePushyAndroidPushService");
    return usesPushy ? AndroidPushy : FcmV1;
  },
  uuid: () => getDevice()?.uuid || "0",
};

export const phoneService = {
  get: (field: keyof typeof fields): string => fields[field](),
};
