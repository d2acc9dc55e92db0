import { readFile } from "node:fs/promises";
import { createServer } from "node:http";
import { extname, join, resolve, sep } from "node:path";
import { gzipSync } from "node:zlib";

/** @type {Record<string, string>} */
const CONTENT_TYPES = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".ico": "image/x-icon",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".mp3": "audio/mpeg",
  ".ogg": "audio/ogg",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".wav": "audio/wav",
  ".webmanifest": "application/manifest+json",
  ".woff2": "font/woff2",
};

/**
 * Serves the files of a folder to this machine only.
 * @param {string} folder
 * @param {number} port 0 takes any free one.
 * @returns {Promise<{ address: string, close: () => void }>}
 */
export function serve(folder, port) {
  const root = resolve(folder) + sep;
  const server = createServer(async (request, response) => {
    try {
      const { pathname } = new URL(request.url ?? "/", "http://localhost");
      const file = join(root, decodeURIComponent(pathname), pathname.endsWith("/") ? "index.html" : "");
      if (!file.startsWith(root)) throw new Error("outside the folder");
      const content = await readFile(file);
      const type = CONTENT_TYPES[extname(file)] ?? "application/octet-stream";
      response.setHeader("Content-Type", type).setHeader("Cache-Control", "no-cache");
      const shrinks = /text|json|svg/.test(type) && request.headers["accept-encoding"]?.includes("gzip");
      if (shrinks) response.setHeader("Content-Encoding", "gzip");
      response.end(shrinks ? gzipSync(content) : content);
    } catch {
      response.writeHead(404, { "Content-Type": "text/plain" }).end("Not found");
    }
  });
  return new Promise((done, fail) => {
    server.once("error", fail);
    server.listen(port, "127.0.0.1", () => {
      const address = /** @type {import("node:net").AddressInfo} */ (server.address());
      done({ address: `http://localhost:${address.port}/`, close: () => server.close() });
    });
  });
}
