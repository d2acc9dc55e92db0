// Keeps the page working without network: it and its files are answered from the cache at once, and refreshed in the
// background for the next time. A page is kept only together with the script and the style that it names.

const OWN_CACHES = "rovanelapp-";
const CACHE_NAME = `${OWN_CACHES}v1`;
/** Beside this worker. All else that the site has there is none of its business. */
const OWN_FILES =
  /^(editor\.js|style\.css|manifest\.json|icon-\d+\.png|fonts\/nunito|(devices|images\/notebook)\/rovanel-ubex\/)/;
/** The style alone names it, and the browser may have it at hand and never ask. */
const FONT = "fonts/nunito.woff2";
/** For a server that accepts the connection and never answers. */
const LONGEST_WAIT_MS = 20_000;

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
  const { method, mode, url } = fetchEvent.request;
  if (method !== "GET" || new URL(url).origin !== worker.location.origin) return;
  if (mode === "navigate" || isOwnFile(url)) fetchEvent.respondWith(answer(fetchEvent));
});

async function takeOver(): Promise<void> {
  const names = await caches.keys();
  const outdated = names.filter((name) => name.startsWith(OWN_CACHES) && name !== CACHE_NAME);
  await Promise.all(outdated.map((name) => caches.delete(name)));
  // Earlier workers kept all that the site has, other people's pages among it.
  await namedParts(await caches.open(CACHE_NAME));
  await worker.clients.claim();
}

async function answer(event: FetchEvent): Promise<Response> {
  const { request } = event;
  const isPage = request.mode === "navigate";
  const fetched = fetchAnew(request.url, request);
  // Without this the browser may end the worker before the answer is stored.
  event.waitUntil(fetched.then((response) => store(request.url, response, isPage)).catch(() => {}));
  const stored = await lookUp(request.url);
  if (stored) return stored;
  // Earlier workers kept script and style without their versions.
  const other = isPage ? undefined : await lookUp(request.url, { ignoreSearch: true });
  if (other && (await isAskedFor(request.url, other.clone()))) return other;
  try {
    return await fetched;
  } catch (failure) {
    // Versions mostly get along, and a page without its script never does.
    if (other) return other;
    if (!isPage) throw failure;
    return new Response(OFFLINE_PAGE, { headers: { "Content-Type": "text/html; charset=utf-8" } });
  }
}

/**
 * By its address: for the request of a page itself the browser may hand out what it fetched while it woke this worker,
 * and that comes from its own cache, which has old files for days where a server names no age for them.
 */
function fetchAnew(url: string, { headers, redirect }: RequestInit = {}): Promise<Response> {
  const waiting = new AbortController();
  const timer = setTimeout(() => waiting.abort(), LONGEST_WAIT_MS);
  const answered = fetch(url, { headers, redirect, cache: "no-cache", signal: waiting.signal });
  return answered.finally(() => clearTimeout(timer));
}

async function lookUp(url: string, options?: CacheQueryOptions): Promise<Response | undefined> {
  try {
    const cache = await caches.open(CACHE_NAME);
    return await cache.match(keyOf(url), { ignoreVary: true, ...options });
  } catch {
    // A cache that can't be read must not keep the page from the network.
    return undefined;
  }
}

async function store(url: string, response: Response, isPage = false): Promise<void> {
  // Where a login has run out, sites lead every file to their login page: stored as the script, it ends the editor.
  if (response.status !== 200 || response.type !== "basic" || response.redirected) return;
  // At once, before the page has used the response up.
  const copy = response.clone();
  const parts = isPage ? partsOf(await copy.clone().text(), url) : [];
  // Others answer every address with their login page itself.
  if (isPage ? !parts.length : !(await isAskedFor(url, copy.clone()))) return;
  const cache = await caches.open(CACHE_NAME);
  if (/\bno-store\b/i.test(response.headers.get("Cache-Control") ?? "")) {
    // One from before it was marked would be shown for ever.
    await cache.delete(keyOf(url));
    return;
  }
  if (isPage) {
    const areStored = await Promise.all(parts.map(bring));
    if (areStored.includes(false)) return;
    await bring(new URL(FONT, worker.location.href).href).catch(() => {});
    // The page that this one replaces may just be opening: its parts stay until the next time.
    const named = [...parts, ...(await namedParts(cache))];
    for (const { url } of await cache.keys())
      if (isPart(url) && !named.includes(url)) await cache.delete(url);
  }
  await cache.put(keyOf(url), copy);
}

/** Whether the file is in the cache now. */
async function bring(url: string): Promise<boolean> {
  if (!(await lookUp(url))) await store(url, await fetchAnew(url));
  return Boolean(await lookUp(url));
}

/** Script and style end with the version by which the page asks for them. */
async function isAskedFor(url: string, response: Response): Promise<boolean> {
  if (/html/.test(response.headers.get("Content-Type") ?? "")) return false;
  const version = new URL(url).searchParams.get("v");
  return !version || (await response.text()).includes(`/*! ${version} */`);
}

/** The scripts and styles of all pages in the cache. Drops what is no page of the editor. */
async function namedParts(cache: Cache): Promise<string[]> {
  const named: string[] = [];
  for (const request of await cache.keys()) {
    if (isOwnFile(request.url)) continue;
    const page = await cache.match(request);
    const parts = page ? partsOf(await page.text(), request.url) : [];
    if (!parts.length) await cache.delete(request);
    named.push(...parts);
  }
  return named;
}

/** The editor's script and style, as a page names them; none when it is no page of the editor. */
function partsOf(html: string, page: string): string[] {
  const names = html.matchAll(/"([^"\s]*(?:editor\.js|style\.css)(?:\?v=\w+)?)"/g);
  const parts = [...names].map(([, name]) => new URL(name, page).href).filter(isPart);
  return parts.some((part) => part.includes("editor.js")) ? parts : [];
}

function isPart(url: string): boolean {
  return /^(editor\.js|style\.css)/.test(nameOf(url));
}

function isOwnFile(url: string): boolean {
  return OWN_FILES.test(nameOf(url));
}

/** As seen from this worker's folder. */
function nameOf(url: string): string {
  const folder = new URL(".", worker.location.href).href;
  return url.startsWith(folder) ? url.slice(folder.length) : "";
}

/** A browser opens the folder, the installed app the page's file in it: the same page, cached once. */
function keyOf(url: string): string {
  return url.replace(/\/index\.html$/, "/");
}
