/**
 * Supplies the English texts for thermostat and fan modes and for setting up a ZXT-120. `topLevel`
 * spreads this object, so its keys land at the root of the table and can be used without a path; a
 * key that also occurs in a later spread would be replaced there without notice, which is why the
 * long prefixes matter. `as const` keeps the placeholders visible to the types:
 * `thermostatZXT120IRCodeLearningModeTitle` asks its caller for `mode`, the `State1Text` for
 * `temperature` and the `State4Text` for `command`. Renaming a placeholder therefore means
 * changing its callers and all translations together.
 */
export const climate = {
  thermostatModeHeat: "Heat",
  thermostatModeCool: "Cool",
  thermostatModeAuto: "Auto",
  thermostatModeAuxHeat: "Aux/Heat",
  thermostatModeResume: "Resume",
  thermostatModeFanOnly: "Fan Only",
  thermostatModeFurnace: "Furnace",
  thermostatModeDryAir: "Dry Air",
  thermostatModeMoistAir: "Moist Air",
  thermostatModeAutoChangeover: "Auto Change",
  thermostatModeEnergySaveHeat: "Heat (ES)",
  thermostatModeEnergySaveCool: "Cool (ES)",
  thermostatModeAWAY: "AWAY",
  thermostatFanModeAutoLow: "Auto/Low",
  thermostatFanModeLow: "Low",
  thermostatFanModeAutoHigh: "Auto/High",
  thermostatFanModeHigh: "High",
  thermostatFanModeAutoMed: "Auto/Med",
  thermostatFanModeMed: "Med",
  thermostatFanModeCirc: "Circ",
  thermostatFanModeHumCirc: "Hum Circ",
  thermostatZXT120: "ZXT-120",
  thermostatZXT120Settings: "ZXT-120 Settings",
  thermostatZXT120SettingActive: "Active",
  thermostatZXT120SettingNotConfigured:
    "Your ZXT-120 is not yet configured. Please configure the device by selecting one of the modes in the next screen.",
  thermostatZXT120ModeNotConfigured:
    "The selected mode / temperature is not configured. Please go to the device settings.",
  thermostatZXT120GetFailed:
    "There is no response from the ZXT-120 device. Please try again later.",
  thermostatZXT120IRCodeTitle: "Automatic configuration",
  thermostatZXT120IRCodeInputPlaceHolder: "IR Code",
  thermostatZXT120IRCodeInstruction1:
    "Select this mode if you are in possession of the manufacturer's IR Code.",
  thermostatZXT120IRCodeInstruction2:
    "Enter the IR Code of your AC and press APPLY. The ZXT-120 LED will flash twice upon successful configuration.",
  thermostatZXT120IRCodePopupSuccess:
    "Press OK to operate the AC. If the AC is not working, check the AC manufacturer's website for other IR codes.",
  thermostatZXT120IRCodePopupFailure:
    "The ZXT-120 configuration failed to complete. Try again or attempt to configure in Manual Configuration mode.",
  thermostatZXT120IRCodePopupInvalidCode: "Please enter a valid code.",
  thermostatZXT120IRCodeLearningTitle: "Manual Configuration",
  thermostatZXT120IRCodeLearningInstruction1:
    "Set this mode if you are not in possession of the manufacturer’s IR Code or prefer to use manual configuration.",
  thermostatZXT120IRCodeLearningInstruction2:
    "Keep away from incandescent light and direct sunlight during configuration.",
  thermostatZXT120IRCodeLearningInstruction3:
    "Check that the batteries in your AC remote control are working.",
  thermostatZXT120IRCodeLearningModeSelectionText: "Select the mode do you want to configure.",
  thermostatZXT120IRCodeLearningTemperatureSelectionText:
    "Select the temperature do you want to configure.",
  thermostatZXT120IRCodeLearningLearnedNone: "Not configured",
  thermostatZXT120IRCodeLearningLearned: "Configured",
  thermostatZXT120IRCodeLearningLearnedPartial: "Partially configured",
  thermostatZXT120IRCodeLearningState0Text: "Switch the AC remote control to",
  thermostatZXT120IRCodeLearningState1Text:
    "Select temperature {{temperature}} on the AC remote control",
  thermostatZXT120IRCodeLearningState2Text:
    "Move the AC remote control to a distance of 3cm from the ZXT-120",
  thermostatZXT120IRCodeLearningState3Text:
    "Press Next to prepare the ZXT-120 to configure the current AC remote control command. The ZXT-120 LED will flash once when ready for configuration",
  thermostatZXT120IRCodeLearningState4Text:
    'Press "{{command}}" button on the AC remote control. You have a few seconds to complete the process. The ZXT-120 LED will flash twice on successful configuration.',
  thermostatZXT120IRCodeLearningPopupSuccess: "The ZXT-120 was configured successfully.",
  thermostatZXT120IRCodeLearningPopupFailure:
    "The ZXT-120 configuration failed to complete, please try again. You may need replace your ZXT-120.",
  thermostatZXT120IRCodeLearningModeTitle: "Configuring {{mode}}",
} as const;
