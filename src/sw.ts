// Keeps the page working without network: every file that was fetched once is answered from the cache at once, and
// refreshed in the background for the next time.

const CACHE_NAME = "rovanelapp-v1";

const OFFLINE_PAGE = `<!doctype html>
<html lang="es">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>Sin conexion</title>
<style>
  body { display: grid; place-content: center; height: 100vh; margin: 0; text-align: center;
    background: #0f3460; color: white; font-family: sans-serif; }
</style>
<h1>Sin conexion</h1>
<p>Recarga cuando vuelvas online.</p>
</html>`;

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface FetchEvent extends WorkerEvent {
  request: Request;
  respondWith(response: Promise<Response>): void;
}

interface WorkerScope extends EventTarget {
  location: Location;
  clients: { claim(): Promise<void> };
  skipWaiting(): Promise<void>;
}

// The types of pages and of workers can't be loaded side by side.
const worker = self as unknown as WorkerScope;

worker.addEventListener("install", () => {
  worker.skipWaiting();
});

worker.addEventListener("activate", (event) => {
  (event as WorkerEvent).waitUntil(takeOver());
});

worker.addEventListener("fetch", (event) => {
  const fetchEvent = event as FetchEvent;
  const { method, url } = fetchEvent.request;
  if (method === "GET" && new URL(url).origin === worker.location.origin) {
    fetchEvent.respondWith(answer(fetchEvent));
  }
});

async function takeOver(): Promise<void> {
  const names = await caches.keys();
  await Promise.all(names.filter((name) => name !== CACHE_NAME).map((name) => caches.delete(name)));
  await worker.clients.claim();
}

async function answer(event: FetchEvent): Promise<Response> {
  const { request } = event;
  // Most servers name no age for their files, and the browser's own cache would answer with old ones for days.
  const fetched = fetch(request, { cache: "no-cache" });
  // Without this the browser may end the worker before the answer is stored.
  event.waitUntil(fetched.then((response) => store(request, response)).catch(() => {}));
  const stored = await lookUp(request);
  if (stored) return stored;
  try {
    return await fetched;
  } catch (failure) {
    if (request.mode !== "navigate") throw failure;
    return new Response(OFFLINE_PAGE, { headers: { "Content-Type": "text/html; charset=utf-8" } });
  }
}

async function lookUp(request: Request): Promise<Response | undefined> {
  try {
    const cache = await caches.open(CACHE_NAME);
    return await cache.match(keyOf(request));
  } catch {
    // A cache that can't be read must not keep the page from the network.
    return undefined;
  }
}

async function store(request: Request, response: Response): Promise<void> {
  // Where a login has run out, sites lead every file to their login page: stored as the script, it ends the editor.
  if (response.status !== 200 || response.type !== "basic" || response.redirected) return;
  // At once, before the page has used the response up.
  const copy = response.clone();
  const cache = await caches.open(CACHE_NAME);
  const mayStore = !/\bno-store\b/i.test(response.headers.get("Cache-Control") ?? "");
  // One from before it was marked would be shown for ever.
  if (mayStore) await cache.put(keyOf(request), copy);
  else await cache.delete(keyOf(request));
}

/** A browser opens the folder, the installed app the page's file in it: the same page, cached once. */
function keyOf(request: Request): Request | string {
  return request.mode === "navigate" ? request.url.replace(/\/index\.html$/, "/") : request;
}
