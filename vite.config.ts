import { defineConfig } from "vite";

export default defineConfig({
  root: "src/page",
  publicDir: "../../public",
  // Relative addresses only: the page has to work from any folder of a server and inside an app's web view.
  base: "./",
});
