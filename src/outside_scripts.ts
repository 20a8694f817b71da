import { runtimeService } from "./services/phone/runtime_service";

declare global {
  /** The outside services' scripts read their commands from these variables. */
  var logTracker: object[] | undefined;
  var dataLayer: unknown[] | undefined;
}

function load(address: string | undefined): HTMLScriptElement | undefined {
  if (!address) return undefined;
  const script = document.createElement("script");
  script.async = true;
  script.src = address;
  document.head.append(script);
  return script;
}

/** Loads the scripts for logging and analytics, if the build has addresses for them. */
export function loadOutsideScripts(): void {
  const { VITE_LOGGING_SCRIPT, VITE_ANALYTICS_SCRIPT } = import.meta.env;
  const loggingScript = load(VITE_LOGGING_SCRIPT);
  if (loggingScript) {
    globalThis.logTracker ??= [];
    globalThis.logTracker.push({
      logglyKey: runtimeService.get("debugLoggingTokenLogglyDotCom"),
      sendConsoleErrors: false,
      tag: "loggly-jslogger",
    });
    // Otherwise the log's lines would pile up there.
    loggingScript.onerror = () => {
      globalThis.logTracker = undefined;
    };
  }
  if (load(VITE_ANALYTICS_SCRIPT)) {
    const queue: unknown[] = [];
    globalThis.dataLayer = queue;
    // The script recognises commands by their being an `arguments` object.
    globalThis.gtag = function command() {
      // biome-ignore lint/complexity/noArguments: see above
      queue.push(arguments);
    };
    globalThis.gtag("js", new Date());
    // The app reports each screen by itself.
    const id = runtimeService.get("googleAnalyticsId") ?? "";
    globalThis.gtag("config", id, { send_page_view: false });
  }
}
