/**
 * Holds the English texts for choosing and paying for a service package. The object sits in the
 * table under its own key, so a text is reached by a path such as
 * `servicePackage.popups.successMessages`. `as const` keeps the literal texts, from which
 * `ValuesFor` finds that `durationText` needs a `durationValue`, while `singleDurationText` needs
 * nothing. `NONE` and `ONCE` are empty on purpose and are listed in the English test; a language
 * leaves them out, because its own test rejects empty texts, and `overlay` then supplies the
 * English ones.
 */
export const servicePackage = {
  title: "Service Package",
  active: "Active",
  nextSelected: "Next selected",
  expirationDate: "Expiration date:",
  renewalDate: "Renewal date:",
  buttonUpgrade: "Upgrade",
  buttonChange: "Change",
  buttonReactivate: "Reactivate",
  buttonSelect: "SELECT",
  buttonGoBack: "GO BACK",
  currentlyNoPackages: "Currently<br> no packages available",
  contactYourProvider: "Contact your provider or try again later",
  durationText: "{{durationValue}} months",
  singleDurationText: "1 month",
  ServicePackagePeriods: {
    NONE: "",
    ONCE: "",
    DAILY: "/day",
    WEEKLY: "/week",
    EVERY_2_WEEKS: "/2 weeks",
    MONTHLY: "/month",
    EVERY_2_MONTHS: "/2 months",
    QUARTERLY: "/3 months",
    EVERY_6_MONTHS: "/6 months",
    ANNUALLY: "/year",
    EVERY_2_YEARS: "/2 years",
    EVERY_3_YEARS: "/3 years",
  },
  popups: {
    errorMessages: {
      tryAgainOrDifferentPaymentMethod: {
        title: "Error",
        message:
          "Your order can't be completed. Try again or try an alternative form of payment. If the problem persists, contact support.",
        button: "Ok",
      },
      tryAgainOrContactSupport: {
        title: "Error",
        message: "There was an error. Try again or contact support.",
        button: "Ok",
      },
      informationProblemTryAgainOrContactSupport: {
        title: "Error",
        message: "There is a problem with your information. Try again or contact support.",
        button: "Ok",
      },
    },
    successMessages: {
      servicePackageChangeSuccess: {
        title: "Payment Success!",
        message: "Your order has been placed and is being processed.",
        button: "OK",
      },
    },
  },
} as const;
