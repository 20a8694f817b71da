/** Dialogs whose sections are at the root of the table. */
export const popupSections = {
  common: {
    at: "at",
  },
  popupZWaveNetworkUpdate: {
    title: "Tap OK to close this screen while the update continues.",
    progressText: "Rediscovering Network",
    button: "OK",
  },
  popupZWaveController: {
    progressText:
      "Adding {{productName}} Z-Wave controller to an existing Z-Wave network.  This may take a few moments.",
    button: "Cancel",
  },
  popupChangeExpiredPassword: {
    title: "Password reminder",
    message1: "Your password will expire in ",
    message2: " days. Please change your password (this option can be found in the Users tab).",
    cancelButton: "Cancel",
    okButton: "Change",
  },
  popupLeavePanel: {
    title: "Leave Hub",
    message: "Are you sure you want to remove this place?",
    cancelButton: "No",
    okButton: "Yes",
  },
  popupExpiredPassword: {
    title: "Password Expired",
    message: "Your password has expired. Please change it.",
    okButton: "Ok",
  },
  popupExpiredPasswordFTR: {
    title: "Registration",
    message: "Your password is expired. You need to reset it in order to register the hub.",
    cancel: "Cancel",
    ok: "Reset",
  },
  AddUserSuccess: {
    title: "New user added",
    message1: "User ",
    message2: " has been added successfully.",
    continue: "Continue",
  },
  EditUserSuccess: {
    message: "The user has been modified successfully",
    continue: "OK",
  },
  popupErrorExitDelayDidntArm: {
    title: "Arming Failed",
    message: "Try again",
    button: "OK",
  },
  popupOneDeviceDeleted: {
    title: "Action Failed",
    message: "A device in this rule has been deleted.",
    button: "Close",
  },
  popoupCanBeDelete: {
    title: "Action Failed",
    message: "The rule has already been deleted",
    button: "Close",
  },
  popupCantNavigate: {
    title: "{{panelType}} offline",
    message: "{{panelType}} is offline. Try again later.",
    button: "Close",
  },
  popupCantOpenShortcut: {
    title: "Shortcut not available",
    message:
      "The item {{name}} that this shortcut refers to, couldn't be found. The shortcut will be deleted",
    button: "Close",
  },
  popupCantOpenShortcutPendingRule: {
    title: "Shortcut not available",
    message: "The Rule is pending approval. Please try again later.",
    button: "Close",
  },
  popupIntegerDuration: {
    title: "Duration",
    message: "Please, enter the duration in minutes.",
    button: "Close",
  },
  popupDuration: {
    title: "Duration",
    message: "Please enter a number between 0 and 600.",
    button: "Close",
  },
  popupDurationSwitch: {
    title: "Duration",
    message: "Enter a duration less than 24 hours",
    button: "Close",
  },
  popupDurationRGBWLedBulb: {
    title: "RGBW LED Bulb",
    message: "Enter a duration less than 24 hours",
    button: "OK",
  },
  popupPartialExecuted: {
    title: "Smart Rules",
    message: "Only some of the rule's actions were carried out.",
    button: "Close",
  },
  popupDeviceListEmpty: {
    title: "Smart Rules",
    message: "There are no devices to choose from.",
    button: "Close",
  },
  UserNameRequerd: {
    title: "User Name Validation",
    message:
      "User Name must contain only alphanumeric characters, with minimum 3 characters and up to {{max}} characters.",
    button: "OK",
  },
  PasswordPolicyStrengthMessage: {
    title: "Password Policy validation",
    message:
      "Please define a password using at least three types of characters from the following: capital letters, small letters, numbers, special symbols. Password length has to be between {{min}} chars and  {{max}} chars",
    button: "OK",
  },
  WrongPassword: {
    title: "Change Password",
    message: "Password is incorrect",
    button: "OK",
  },
  PasswordTooShortOrLong: {
    title: "Password Length",
    message: "Please define password with length between {0} chars and {1} chars",
    button: "OK",
  },
  userNameAlreadyExist: {
    title: "User Name Error",
    message: "This user name is already taken.",
    button: "OK",
  },
  maximumReached: {
    title: "Maximum Reached",
    message: "Remove existing users in order to add a new user. ",
    button: "OK",
  },
  popupChangeServicePackage: {
    title: "Service level update",
    message: "Your service level was changed. The app will restart.",
    button: "OK",
  },
  callNotSupported: {
    title: "Action Failed",
    message: "This Call option is supported only on mobile phones.",
    button: "Close",
  },
  popupShortcutZWaveDongleDisconnected: {
    title: "Shortcut is not available",
    message: "Z-Wave Extender is required for this shortcut.",
    button: "Close",
  },
  popupPincodeInit: {
    title: "PIN CODE",
    message: "The default PIN is {{defaultPinCode}}. It is recommended to change the PIN.",
    buttonOk: "OK",
    buttonCancel: "Cancel",
  },
  popupPincodeUpdateResetAndLoggedOut: {
    title: "PIN CODE",
    message:
      "This update improves PIN functionality and it will now be shared between mobile devices.<br> <br>Your PIN will now be reset to {{defaultPinCode}}.<br>It is recommended to change the PIN.",
    buttonOk: "OK",
    buttonCancel: "Cancel",
  },
  popupPincodeReset: {
    title: "PIN CODE",
    message: "Your PIN has been reset to the default PIN. It is recommended to change it.",
  },
  popupPincodeResetAndLoggedOut: {
    title: "PIN CODE",
    message: "You will be logged out in order to reset your PIN.",
  },
  AddNewUser: {
    title: "Too Many Master Users",
    message: "You can't create more master users",
    cancel: "Close",
  },
  AddNewUserError: {
    title: "User Name Error",
    message: "User Name Already Exist",
    cancel: "Cancel",
  },
  PasswordUsed: {
    title: "Password Error",
    message:
      "The password you selected was used in the past. Please try again using a fresh password",
    cancel: "Close",
  },
} as const;
