import { listenToPage, openPage, settleScreen } from "./app";
import { loadTexts } from "./i18n/manager";
import { initGlobalizationPlugin } from "./lib/util";
import { loadOutsideScripts } from "./outside_scripts";
import { startPlatform } from "./platform/start";
import { startRouters } from "./router";
import { dataModel } from "./services/data_model";
import { startServices } from "./services/start";

await startPlatform();
await Promise.all([loadTexts(), dataModel.start()]);
initGlobalizationPlugin();
openPage();
listenToPage();
startServices();
startRouters();
void settleScreen();
loadOutsideScripts();
