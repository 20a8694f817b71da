/**
 * Supplies short labels without placeholders, reached through the `smokeCannon` key.
 */
export const smokeCannon = {
  arm: "Arm",
  fire: "Smoke",
  liquid: "Liquid",
  error: "Error",
  input: "Input",
  output: "Output",
} as const;
