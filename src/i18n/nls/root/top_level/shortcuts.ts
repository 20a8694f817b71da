/**
 * Supplies labels for shortcuts and videos that become root keys; in `topLevel` only `video` is
 * spread later and could replace one of them.
 */
export const shortcuts = {
  videosFilter: "Videos Filter",
  camera: "Camera",
  shortcuts: "Shortcuts",
  favorites: "Favorites",
  shortcutsDetail: "Shortcuts",
  shorcutsButtonAddNew: "Add shortcut",
  shortcutsSmartBtn: "Smart Rules",
  shortcutsControlBtn: "Control",
  shortcutsVideoBtn: "Video",
  shortcutsEmptyList: "You have no shortcuts yet",
  shortcutsDetailEmptyList: "The list is empty.",
  dashboardAddShortcut: "Add shortcut",
} as const;
