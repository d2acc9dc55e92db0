import { createHash } from "node:crypto";
import { defineConfig, type Plugin } from "vite";

/**
 * Browsers load neither modules nor `crossorigin` files from a local folder, which is where an app's web view
 * finds the page: so the built page asks for a plain script.
 */
const plainTags: Plugin = {
  name: "plain-tags",
  apply: "build",
  transformIndexHtml: {
    order: "post",
    handler: (html) => html.replaceAll(' type="module" crossorigin', " defer").replaceAll(" crossorigin", ""),
  },
};

/**
 * Page, script and style carry their version, so that the offline worker can keep them together, and browsers without it
 * never take an old script from their own cache for a new page.
 */
const versions: Plugin = {
  name: "versions",
  apply: "build",
  generateBundle: {
    order: "post",
    handler(_options, bundle) {
      const { "editor.js": script, "style.css": style, "index.html": page } = bundle;
      if (script?.type !== "chunk" || style?.type !== "asset" || page?.type !== "asset") {
        throw new Error("the build lacks the page, its script or its style");
      }
      const version = createHash("sha256").update(`${script.code}${style.source}`).digest("hex").slice(0, 8);
      script.code += `/*! ${version} */\n`;
      style.source += `/*! ${version} */\n`;
      page.source = String(page.source).replace(/(editor\.js|style\.css)"/g, `$1?version=${version}"`);
    },
  },
};

/** While the page is worked on, a worker that does nothing: the real one would show yesterday's files. */
const emptyWorker: Plugin = {
  name: "empty-worker",
  configureServer: ({ middlewares }) => {
    middlewares.use("/sw.js", (_request, response) => {
      response.writeHead(200, { "Content-Type": "text/javascript" }).end();
    });
  },
};

export default defineConfig({
  root: "src/page",
  publicDir: "../../public",
  base: "./",
  plugins: [plainTags, versions, emptyWorker],
  build: {
    // Web views of cheap tablets are years behind: the page runs in Chrome 90 and Safari 15. Both know this version of
    // the language; named as targets, they would have more rewritten than they need.
    target: "es2021",
    cssTarget: ["chrome90", "safari15"],
    modulePreload: false,
    cssCodeSplit: false,
    rolldownOptions: {
      output: {
        format: "iife",
        // No hashes: the offline worker and pages of other sites ask for the files by these names.
        entryFileNames: "editor.js",
        assetFileNames: "[name][extname]",
      },
    },
  },
});
