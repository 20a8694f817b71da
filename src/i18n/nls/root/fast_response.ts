/**
 * English texts for requesting a fast response unit: the dialog warns that the request is charged
 * and has a cancel button, and the toast reports that it was sent.
 */
export const fastResponse = {
  fastResponseButtonText: "Fast response",
  unitRequestedMessage: "Fast response unit requested",
  toasts: {
    requestSent: "Fast response request sent",
  },
  popups: {
    confirmationDialog: {
      title: "Fast response",
      message:
        "Confirm that you want a fast response unit to be dispatched. Note that your account will be charged",
      buttonOk: "Confirm",
      buttonCancel: "Cancel",
    },
  },
} as const;
