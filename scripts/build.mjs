// Installs what is missing, then builds everything into dist/: the editor page, its offline worker and the toolkit's
// editions for other pages.
import { mkdirSync, renameSync, rmSync } from "node:fs";
import { installPackages } from "./install.mjs";

installPackages();
const { build } = await import("vite");

const TOOLKIT = {
  tessary_horizontal: "src/tessary_horizontal.ts",
  tessary_vertical: "src/tessary_vertical.ts",
  zorbic_msgs: "src/msg/zorbic_msgs.ts",
};

// Built beside and swapped at the end: a failed build leaves the last good one, and no one is served half of one.
const outDir = `${process.cwd()}/dist-${process.pid}`;

/**
 * One source file with all that it imports, as one file.
 * @param {string} source @param {string} file @param {"es" | "iife"} format
 */
function buildFile(source, file, format) {
  return build({
    configFile: false,
    publicDir: false,
    logLevel: "warn",
    build: {
      outDir,
      emptyOutDir: false,
      target: "es2021",
      chunkSizeWarningLimit: 1000, // kB: eighty languages are as large as they are
      rolldownOptions: {
        input: source,
        preserveEntrySignatures: "strict",
        output: { format, entryFileNames: file, codeSplitting: false },
      },
    },
  });
}

try {
  mkdirSync(outDir);
  await build({ logLevel: "warn", build: { outDir, emptyOutDir: true } });
  await buildFile("src/sw.ts", "sw.js", "iife");
  for (const [name, source] of Object.entries(TOOLKIT)) {
    await buildFile(source, `toolkit/${name}.js`, "es");
  }
  rmSync("dist", { recursive: true, force: true });
  renameSync(outDir, "dist");
} finally {
  rmSync(outDir, { recursive: true, force: true });
}
