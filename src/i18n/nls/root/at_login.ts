/** Texts that belong to larger sections, but that the login screen needs. */
export const atLogin = {
  apn: {
    popups: {
      serialNumberNotValid: {
        title: "Serial Number",
        message: "Serial Number Should Be 8 Charters",
        button: "OK",
      },
    },
  },
  installationTool: {
    toasts: {
      installationInProgress: "Installation in progress, try again soon.",
    },
  },
  settings: {
    logsPopupTitle: "Logging",
    logsAutoDisableMessage: "Logging time ended. Do you want to extend logging?",
  },
  ftr: {
    forgotPassword: "Forgot Password",
    switchToResetPanelToFactoryMode: "Reset To Factory",
    resetPanelToFactory: "Reset",
    resetPanelToFactorySuccess: "Hub has been reset successfully",
    resetPanelToFactoryPopupMessage: "This will delete all data",
    register: "Register",
    hubSerial: "Hub Serial Number",
    hubRegistrationPopUp: {
      title: "Hub Registration",
      message:
        "Every new Hub requires registration even if you are an existing user. Follow the instructions to complete this process.",
      button: "OK",
    },
  },
} as const;
