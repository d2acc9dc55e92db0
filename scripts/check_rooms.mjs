// Checks that imports go down the list of rooms, and that no module needs another one while it loads that
// itself waits for the first: such a pair works or breaks depending on which of them is imported first.
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { dirname, join, posix } from "node:path";
import { fileURLToPath } from "node:url";
import { parseSync } from "vite";

/** From the ground up; a room may import from itself and from those before it. */
const ROOMS = [
  "sw.ts",
  "core/base",
  "msg",
  "core/model",
  "core/widgets",
  "core/fields",
  "core/view",
  "core/gestures",
  "core/palette",
  "core/bubbles",
  "core/inject.ts",
  "core/toolkit.ts",
  "generators",
  "blocks_common",
  "blocks_horizontal",
  "blocks_custom",
  "blocks_vertical",
  "tessary_horizontal.ts",
  "tessary_vertical.ts",
  "robot",
  "page",
];

const SOURCE = join(dirname(fileURLToPath(import.meta.url)), "../src");

/**
 * @typedef {{ target: string, names: string[], start: number }} Import
 * @typedef {{ text: string, imports: Import[], usedWhileLoading: Map<string, number> }} Module
 * @typedef {{ type: string, start: number, [key: string]: any }} SyntaxNode
 */

/** @param {string} file */
function roomOf(file) {
  return ROOMS.findIndex((room) => file === room || file.startsWith(`${room}/`));
}

/** @param {string} from @param {string} address */
function resolve(from, address) {
  const path = posix.join(posix.dirname(from), address);
  return [path, `${path}.ts`].find((file) => /\.\w+$/.test(file) && existsSync(join(SOURCE, file)));
}

const LATER = new Set(["FunctionDeclaration", "FunctionExpression", "ArrowFunctionExpression"]);
const TYPES_WITH_VALUES = new Set(["TSAsExpression", "TSSatisfiesExpression", "TSNonNullExpression"]);

/**
 * Calls `found` for each name that is read while the module loads, not later inside a function.
 * @param {SyntaxNode} node @param {(name: string, start: number) => void} found
 */
function namesReadWhileLoading(node, found) {
  if (node.type === "Identifier") found(node.name, node.start);
  if (LATER.has(node.type) || node.type === "ImportDeclaration") return;
  // `export ... from` passes names on without reading them.
  if (node.type.startsWith("Export") && node.source) return;
  if (node.type.startsWith("TS") && !TYPES_WITH_VALUES.has(node.type)) return;
  for (const [key, value] of Object.entries(node)) {
    if ((key === "property" || key === "key") && !node.computed) continue;
    if (key === "value" && node.type === "PropertyDefinition" && !node.static) continue;
    for (const child of [value].flat()) if (child?.type) namesReadWhileLoading(child, found);
  }
}

/** @param {string} file @returns {Module} */
function read(file) {
  const text = readFileSync(join(SOURCE, file), "utf8");
  /** @type {Import[]} */
  const imports = [];
  const usedWhileLoading = new Map();
  const { program } = parseSync(file, text);
  for (const node of /** @type {SyntaxNode[]} */ (program.body)) {
    const isType = node.importKind === "type" || node.exportKind === "type";
    if (!node.source?.value.startsWith(".") || isType) continue;
    const target = resolve(file, node.source.value);
    const names = (node.specifiers ?? []).map((/** @type {SyntaxNode} */ one) => one.local.name);
    if (target) imports.push({ target, names, start: node.start });
  }
  namesReadWhileLoading(/** @type {any} */ (program), (name, start) => {
    if (!usedWhileLoading.has(name)) usedWhileLoading.set(name, start);
  });
  return { text, imports, usedWhileLoading };
}

const files = readdirSync(SOURCE, { recursive: true, encoding: "utf8" }).map((file) =>
  file.replaceAll("\\", "/"),
);
const modules = new Map(files.filter((file) => file.endsWith(".ts")).map((file) => [file, read(file)]));

/**
 * The shortest way from one module to another along their imports.
 * @param {string} from @param {string} to @returns {string[] | undefined}
 */
function way(from, to) {
  const ways = [[from]];
  const seen = new Set([from]);
  for (const path of ways) {
    const last = path[path.length - 1];
    if (last === to) return path;
    for (const { target } of modules.get(last)?.imports ?? []) {
      if (!seen.has(target)) ways.push([...path, target]);
      seen.add(target);
    }
  }
}

let faults = 0;
/** @param {string} file @param {number} offset @param {string} reason */
function report(file, offset, reason) {
  const line = modules.get(file)?.text.slice(0, offset).split("\n").length;
  console.error(`src/${file}:${line}: ${reason}`);
  faults++;
}

for (const [file, { imports, usedWhileLoading }] of modules) {
  const room = roomOf(file);
  if (room < 0) report(file, 0, "belongs to no room");
  for (const { target, names, start } of imports) {
    if (roomOf(target) > room) {
      report(file, start, `${ROOMS[room]} may not import from ${ROOMS[roomOf(target)]}, a higher room`);
    }
    const used = names.find((name) => usedWhileLoading.has(name));
    const back = used && way(target, file);
    if (back)
      report(
        file,
        usedWhileLoading.get(used) ?? 0,
        `needs ${used} while loading, but ${back.join(" imports ")}`,
      );
  }
}
console.log(`${modules.size} modules, ${faults} wrong imports`);
process.exitCode = faults ? 1 : 0;
