/**
 * English texts that ask a user to confirm an email address, resend the mail or change the
 * address. Some sentences are split over two keys: ifYouDidNotGetEmail is continued by
 * requestNewEmail, and wrongEmail is followed by change. The first halves end in a space, as does
 * sentConfirmation before the address, and without it the joined words would run together. The
 * text toBegin needs a productName value, and toastEmailSent a userName.
 */
export const emailConfirmation = {
  title: "Email confirmation",
  titleRequired: "Email confirmation required",
  mustConfirmInfo: "You must confirm your email.<br/>Almost there...",
  userAddedInfo:
    "Your user has been added successfully, but their email still needs to be confirmed:",
  notVerifiedInfo: "Your email is not verified, first confirm your email:",
  ensureSecurityInfo:
    "To ensure your security, you need to confirm your email address once so you can receive email notifications",
  sentConfirmation: "We sent a confirmation email to: ",
  toBegin: "To begin using {{productName}}, click the link in the email.",
  ifYouDidNotGetEmail: "If you didn't get the email, check your spam folder or ",
  requestNewEmail: "request a new email",
  wrongEmail: "Wrong email address? ",
  change: "Change",
  buttonNext: "Next",
  buttonOK: "OK",
  toastEmailSent: "Email sent to {{userName}}",
  toastEmailError: "There was an error. Try again or contact support.",
  popups: {
    confirmNeed: {
      title: "Attention",
      message:
        "User email address needs to be confirmed. Click the link in the confirmation email.",
      button: "OK",
    },
    changeEmail: {
      title: "Change email address",
      message: "Email address",
      buttonCancel: "Cancel",
      buttonOk: "OK",
    },
  },
} as const;
