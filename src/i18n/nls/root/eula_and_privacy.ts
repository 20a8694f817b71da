/**
 * English texts for reading and accepting the license and privacy notice. The months are keyed by
 * lower-case English names, not by numbers, so code that starts from a numeric month must map it
 * to a name first. The popup reviewAndAccept offers logging out as the alternative to going on,
 * while eulaUpdated has a single button. The message of eulaUpdated ends in a space, which
 * separates it from anything appended.
 */
export const eulaAndPrivacy = {
  mainTitle: "EULA & Privacy Notice",
  readMore: "Read more",
  cancelButton: "Cancel",
  acceptButton: "Accept License",
  emailSent: "Email sent to {{userName}}",
  emailWillBeSent: "Email will be sent when the registration is complete",
  months: {
    january: "January",
    february: "February",
    march: "March",
    april: "April",
    may: "May",
    june: "June",
    july: "July",
    august: "August",
    september: "September",
    october: "October",
    november: "November",
    december: "December",
  },
  infoCenter: {
    title: "Updated Legal Policies",
    buttonRead: "Read",
  },
  popups: {
    reviewAndAccept: {
      title: "Attention",
      message: "You need to review and accept the EULA and privacy notice in order to continue",
      buttonLogout: "Log Out",
      buttonOK: "OK",
    },
    eulaUpdated: {
      title: "EULA & Privacy Notice",
      message: "The EULA and privacy notice have been updated. ",
      buttonOK: "OK",
    },
  },
} as const;
