/**
 * English texts for listing, renaming, switching, adding and leaving places; the wording uses
 * place and hub for the same thing. Two popups state the rules for a hub name: at least one
 * character, and unique. The message of removePanelFail covers the sole master user, who must
 * appoint another master before leaving. The value in removePanelSuccess is username, all in lower
 * case, unlike the userName of other sections.
 */
export const places = {
  delete: "Delete",
  selectPlace: "Select Place",
  myPlacesScreenTitle: "My places",
  defaultPlaceScreenTitle: "Default place",
  currentPlace: "Places",
  currentPlaceSubtitle: "Tap to switch between your places (Hubs)",
  name: "Name",
  nameSubtitle: "Tap to rename it. This name will be used for all users",
  apn: "APN",
  timezone: "Time Zone",
  removeCurrentPlace: "Remove current place",
  otherPlaces: "OTHER PLACES",
  defaultPlace: "Default place (Hub)",
  addNewPlace: "Add new place",
  popups: {
    badPanelNamePopup: {
      title: "Failed to change Hub name",
      message: "Hub name must be at least one character long",
      button: "Close",
    },
    duplicatePanelNamePopup: {
      title: "Failed to change Hub name",
      message: "Hub name must be unique",
      button: "Close",
    },
    removePanelSuccess: {
      title: "Success",
      message: "user {{username}} left hub",
      button: "OK",
    },
    removePanelFail: {
      title: "Failure",
      message:
        "You are currently the only Master user configured in the hub. To leave it please set another user as master on this hub and then try again.",
      button: "OK",
    },
  },
} as const;
