import type { ZwaveAction } from "@/wire/zwave";

/** A command with one value for each of its parameters. */
export function namedAction(
  ClassName: string,
  ActionName: string,
  values?: Record<string, string | number>,
): ZwaveAction {
  if (!values) return { ClassName, ActionName };
  const ActionValues = Object.entries(values).map(([ActionKey, ActionValue]) => ({
    ActionKey,
    ActionValue,
  }));
  return { ClassName, ActionName, ActionValues };
}

/** A command whose parameters are sent together as one JSON text. */
export function packedAction(
  ClassName: string,
  ActionName: string,
  ActionValue: string,
  ActionKey: "value" | "Value" = "value",
): ZwaveAction {
  return {
    FormattingVersion: 0,
    ClassName,
    ActionName,
    ActionValues: [{ ActionKey, ActionValue }],
  };
}

/** 255 on, 0 off. */
export function switchAction(value: number | string): ZwaveAction {
  return namedAction("COMMAND_CLASS_SWITCH_BINARY", "SWITCH_BINARY_SET", { "Switch Value": value });
}

/** `colors` is JSON text: a `value` from 0 to 255 for each `colorComponentId`. */
export function colorAction(colors: string): ZwaveAction {
  const text = `{"properties1":{"colorComponentCount":5,"reserved":0}, "vg1":${colors}}`;
  return packedAction("COMMAND_CLASS_SWITCH_COLOR", "SWITCH_COLOR_SET", text, "Value");
}
