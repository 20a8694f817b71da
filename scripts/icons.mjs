import { readFileSync, writeFileSync } from "node:fs";

// Writes the drawings of the icons that table.json names: `first` are loaded at the start, `home`
// with the home screen, and `later` in a file of their own. Run it after changing the table.
const folder = new URL("../src/common/icons/", import.meta.url);
const drawings = new URL("../node_modules/@mdi/svg/svg/", import.meta.url);
const table = JSON.parse(readFileSync(new URL("table.json", folder), "utf8"));

for (const [part, icons] of Object.entries(table)) {
  const drawingNames = [...new Set(Object.values(icons))].sort();
  const constants = drawingNames.map((name) => {
    const line = `const ${constant(name)} = "${path(name)}";`;
    return line.length > 100 ? line.replace("= ", "=\n  ") : line;
  });
  const entries = Object.entries(icons).map(([name, drawing]) => {
    const key = /^\w+$/.test(name) ? name : `"${name}"`;
    return `  ${key}: ${constant(drawing)},`;
  });
  const text = `// Written by scripts/icons.mjs from table.json.\n${constants.join("\n")}\n\nexport const ${part} = {\n${entries.join("\n")}\n};\n`;
  writeFileSync(new URL(`${part}.ts`, folder), text);
  console.log(`${part}: ${entries.length} icons, ${(text.length / 1024).toFixed(1)} KB`);
}

function path(name) {
  const svg = readFileSync(new URL(`${name}.svg`, drawings), "utf8");
  return svg.match(/ d="([^"]+)"/)[1];
}

function constant(name) {
  return `${name.replace(/-(\w)/g, (_, letter) => letter.toUpperCase())}Path`;
}
