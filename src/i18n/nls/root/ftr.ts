/*
 * Holds the English texts for registering a hub or an extender: serial number, user type, account
 * fields, hub configuration, errors and a setup tutorial. The entries that the login screen also
 * needs come from atLogin, so their wording is kept in one place. Texts for the extender stand
 * beside those for the hub under keys with Repeater in them. The tutorial has such pairs for steps
 * 1, 2 and 4, while step 3 exists once and names neither device.
 */
import { atLogin } from "./at_login";

/**
 * No key below repeats one of atLogin.ftr; because the spread comes first, a repeated key would
 * replace the shared text in this section only. Keys are matched by their exact spelling, as in
 * defualtHubName or registarion, so renaming one means changing its callers too. The text eulaText
 * ends in a space because eulaLink completes the sentence. Both newUserPopup and existingUserPopup
 * need an appName value. The line break in step1DescrRepeater takes effect only through the markup
 * functions, which also turn its closing-style tag into a normal one.
 */
export const ftr = {
  ...atLogin.ftr,
  operator: "Operator",
  apn: "APN",
  defualtHubName: "Hub",
  instractionText:
    "Enter the 8 character serial number printed on the label at the base of the hub",
  instractionTextRepeater:
    "Enter the 8 character serial number printed on the label at the base of the extender",
  serial: "Serial #",
  hubName: "Hub/Place Name",
  countryName: "Country",
  timeZone: "Time Zone",
  congrag: "Congratulations",
  yourNewHub: "Your new Hub is now registered as",
  countinueToApp: "Continue",
  hubConfig: "Hub Configuration",
  eulaText: "I have read and accept the ",
  eulaLink: "EULA",
  ok: "OK",
  registarion: "Registration",
  repeaterSerial: "Extender Serial Number",
  errorHub: "Hub error",
  back: "Back",
  next: "Next",
  errPanelNotExist: "Serial Number Not Valid",
  errPanelAlreadyRegistered: "Hub already registered",
  errPanelSuspended: "Hub suspended. Contact your service provider.",
  userType: "User Type",
  newUser: "New User",
  existingUser: "Existing User",
  userInfo: "User Info",
  newUserTitle: "New User",
  userNameInput: "name@example.com",
  passwordInput: "Password",
  confrimPasswordInput: "Confirm Password",
  fullnameInput: "Your Name",
  phoneNumberInput: "(prefix)-Phone Number",
  popupTitleErrorHubName: "Complete required information",
  newUserPopup: {
    title: "New User",
    message:
      "Select New User if your email is not currently registered on any other {{appName}} Hub.",
    button: "OK",
  },
  existingUserPopup: {
    title: "Existing User",
    message:
      "Select Existing User if your email is already registered with another {{appName}} Hub.",
    button: "OK",
  },
  passwordStrengthPopUp: {
    title: "Password strength",
    message:
      "Use at least three of the following: capital letters, small letters, numbers, special symbols.",
    button: "OK",
  },
  hubNamePopUp: {
    title: "Hub / Place Name",
    message:
      "Give a descriptive name that will identify the location of your new Hub. For example: Home or Country House",
    button: "OK",
  },
  tutorial: {
    repeaterViewTitle: "Set up the extender",
    setupHub: "Set up the hub",
    installationVideo: "Installation Video",
    skipTutorial: "Skip",
    registerNow: "Register Now",
    step1Descr: "Insert the battery and close the cover",
    step1DescrRepeater:
      "Ensure the SIM is inserted correctly</br>Insert the battery and close the cover",
    step2Descr: "Connect the power cable and plug in to a power",
    step3Descr: "Connect to the network and wait for the LED to turn green",
    step4Descr: "Find the serial number at the bottom of the hub",
    step2DescrRepeater: "Connect the power cable and plug it in to a power outlet",
    step4DescrRepeater: "Find the serial number at the bottom of the extender",
  },
} as const;
