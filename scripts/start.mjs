// Builds the editor and serves it until it is stopped.
import { serve } from "./serve.mjs";

const port = Number(process.env.PORT || 8080);

await import("./build.mjs");
try {
  const { address } = await serve("dist", port);
  console.log(`The editor is at ${address}  (Ctrl+C stops it)`);
} catch (error) {
  if (/** @type {NodeJS.ErrnoException} */ (error).code !== "EADDRINUSE") throw error;
  console.error(`Port ${port} is taken. Choose another one: PORT=8081 npm start`);
  process.exitCode = 1;
}
