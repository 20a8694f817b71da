import { dataModel } from "../services/data_model";
import { loginService } from "../services/login_service";
import { generalService } from "../services/settings/general_service";

/** Lets the user in once terms and confirmation are done with. */
export function finishLogin(): void {
  dataModel.setGeneralData({ lastPageLogin: false });
  generalService.unsetCredentialsFromLogin();
  loginService.setCredentialsAfterLogin();
}
