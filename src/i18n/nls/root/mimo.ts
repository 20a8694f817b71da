/**
 * English labels for assigning inputs and outputs and setting their thresholds. The four threshold
 * labels combine upper or lower with low or high, and the two subtitles explain opposite toggle
 * positions.
 */
export const mimo = {
  name: "Name:",
  inputRangeTitle: "INPUT RANGE LEVEL",
  inAssignment: "IN Assignment",
  outAssignment: "OUT Assignment",
  toggleTitle: "Inside/Outside Threshold",
  toggleSubtitle: "To trigger when outside threshold, deactivate.",
  toggleOffSubtitle: "To trigger when inside threshold, activate",
  upperThresholdLow: "Upper Threshold, Low",
  upperThresholdHigh: "Upper Threshold, High",
  lowerThresholdLow: "Lower Threshold, Low",
  lowerThresholdHigh: "Lower Threshold, High",
} as const;
