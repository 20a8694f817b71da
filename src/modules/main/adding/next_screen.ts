const screens: Readonly<Record<string, string>> = {
  UniversalTransmitter: "#controls/add/universalTransmitter",
  Tag: "#controls/add/selectOwnerUser?isTag=true",
  KeyFob: "#controls/add/selectOwnerUser?isTag=false",
};

/** What has to be chosen on a screen of its own before the hub learns a device of the kind. */
export const nextScreenOf = (kind = ""): string | undefined => screens[kind];
