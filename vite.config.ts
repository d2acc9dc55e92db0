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
  plugins: [plainTags, emptyWorker],
  build: {
    // Web views of cheap tablets are years behind: the page runs in Chrome 90 and Safari 15. An older target than this
    // would have class fields rewritten, which both run as they are.
    target: "chrome98",
    cssTarget: ["chrome90", "safari15"],
    modulePreload: false,
    cssCodeSplit: false,
    rolldownOptions: {
      output: {
        format: "iife",
        // No hashes: the offline worker refreshes file by file, and a page must find its files under their old names.
        entryFileNames: "editor.js",
        assetFileNames: "[name][extname]",
      },
    },
  },
});
