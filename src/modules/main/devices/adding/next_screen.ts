const screens: Readonly<Record<string, string>> = {
  UniversalTransmitter: "#controls/add/universalTransmitter",
  Tag: "#controls/add/selectOwnerUser?isTag=true",
  KeyFob: "#controls/add/selectOwnerUser?isTag=false",
  SmartRepeater: "#setupRepeaterTutorial",
  ProvisionCamera: "#controls/add/ipCameraAddMethodSelection",
  nestAccount: "#controls/nest",
};

/** What has to be done on a screen of its own before the hub looks for a device of the kind. */
export const nextScreenOf = (kind = ""): string | undefined => screens[kind];
