// Keeps the page working without network: it and its files are answered from the cache at once, and refreshed in the
// background for the next time. A page is kept only together with the script and the style of its version.

const OWN_CACHES = "rovanelapp-";
const CACHE_NAME = `${OWN_CACHES}v1`;
/** Script and style, which are kept with the page that names them. Both lists start in this worker's folder. */
const PARTS = /^(editor\.js|style\.css)/;
/** Refreshed one by one. All else that the site has is none of this worker's business. */
const FILES = /^(manifest\.json|icon-\d+\.png|fonts\/nunito|(devices|images\/notebook)\/rovanel-ubex\/)/;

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
/** This worker's folder. */
const HOME = new URL(".", worker.location.href).href;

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
  if (mode === "navigate") fetchEvent.respondWith(answerPage(fetchEvent));
  else if (PARTS.test(nameOf(url))) fetchEvent.respondWith(answerPart(url));
  else if (FILES.test(nameOf(url))) fetchEvent.respondWith(answerFile(fetchEvent));
});

async function takeOver(): Promise<void> {
  const names = await caches.keys();
  const outdated = names.filter((name) => name.startsWith(OWN_CACHES) && name !== CACHE_NAME);
  await Promise.all(outdated.map((name) => caches.delete(name)));
  await worker.clients.claim();
}

async function answerPage(event: FetchEvent): Promise<Response> {
  const { url } = event.request;
  const kept = lookUp(keyOf(url));
  const fetched = kept.then((page) => fetchPage(event.request, Boolean(page)));
  // Without this the browser may end the worker before the page is stored.
  event.waitUntil(fetched.then((response) => storePage(url, response)).catch(() => {}));
  return (await kept) ?? fetched.catch(offlinePage);
}

/**
 * By its address: for the request itself the browser may hand out what it fetched while it woke this worker, and that
 * comes from its own cache, which has old pages for days where a server names no age for them.
 */
function fetchPage({ url, headers, referrer }: Request, isKept: boolean): Promise<Response> {
  // Only the browser may follow for a page that it shows. For the installed app, which starts at the page's file, many
  // servers lead from there to the folder. And those that tell versions by date and size may take a new page for the old.
  const way: RequestInit = isKept
    ? { redirect: "follow", cache: "reload" }
    : { redirect: "manual", cache: "no-cache" };
  return fetch(url, { headers, referrer, ...way });
}

function offlinePage(): Response {
  return new Response(OFFLINE_PAGE, { headers: { "Content-Type": "text/html; charset=utf-8" } });
}

async function answerPart(url: string): Promise<Response> {
  return (await lookUp(url)) ?? fetch(url, { cache: "no-cache" });
}

async function answerFile(event: FetchEvent): Promise<Response> {
  const { request } = event;
  const fetched = fetch(request, { cache: "no-cache" });
  event.waitUntil(fetched.then((response) => storeFile(request.url, response)).catch(() => {}));
  return (await lookUp(request.url)) ?? fetched;
}

async function lookUp(url: string): Promise<Response | undefined> {
  try {
    const cache = await caches.open(CACHE_NAME);
    return await cache.match(url);
  } catch {
    // A cache that can't be read must not keep the page from the network.
    return undefined;
  }
}

async function storePage(url: string, response: Response): Promise<void> {
  if (response.status !== 200 || !isHtml(response)) return;
  // Cloned at once, before the page has used the response up.
  const html = await response.clone().text();
  const parts = partsOf(html, url);
  // Another page of the site, a login page in the editor's place, or half a page.
  if (!parts.length || !html.includes("</html>")) return;
  const cache = await caches.open(CACHE_NAME);
  if (/\bno-store\b/i.test(response.headers.get("Cache-Control") ?? "")) {
    // One from before it was marked would be shown for ever.
    await cache.delete(keyOf(url));
    return;
  }
  // First, for a tablet that has no room for three versions.
  await tidy(cache, parts);
  // An update that breaks off here leaves the last whole version.
  await Promise.all(parts.map(bring));
  // Only the style names the font, and a browser that has it at hand never asks for it. Some servers refuse fonts.
  await bring(`${HOME}fonts/nunito.woff2`).catch(() => {});
  await cache.put(keyOf(url), new Response(html, response));
}

async function storeFile(url: string, response: Response): Promise<void> {
  // Where a login has run out, sites lead every file to their login page or answer with it.
  const isFile = response.status === 200 && !response.redirected && !isHtml(response);
  if (!isFile) throw new Error(`No such file: ${url}`);
  const copy = response.clone();
  const cache = await caches.open(CACHE_NAME);
  await cache.put(url, copy);
}

async function bring(url: string): Promise<void> {
  const version = new URL(url).searchParams.get("version");
  if (version && (await lookUp(url))) return;
  const response = await fetch(url, { cache: version ? "reload" : "no-cache" });
  // Script and style end with their version.
  const isWhole = !version || (await response.clone().text()).includes(`/*! ${version} */`);
  if (!isWhole) throw new Error(`Another version: ${url}`);
  await storeFile(url, response);
}

/**
 * Drops scripts and styles that no page names any more. A page that is about to be replaced may just be opening: its parts
 * stay until the next time.
 */
async function tidy(cache: Cache, newParts: string[]): Promise<void> {
  const needed = new Set(newParts);
  const addresses = (await cache.keys()).map(({ url }) => url).filter((url) => !FILES.test(nameOf(url)));
  for (const url of addresses) {
    const stored = await lookUp(url);
    if (stored && isHtml(stored)) for (const part of partsOf(await stored.text(), url)) needed.add(part);
  }
  const outdated = addresses.filter((url) => PARTS.test(nameOf(url)) && !needed.has(url));
  await Promise.all(outdated.map((url) => cache.delete(url)));
}

/** The editor's script and style, as a page names them; none when it is no page of the editor. */
function partsOf(html: string, page: string): string[] {
  const names = html.matchAll(/"([^"\s]*(?:editor\.js|style\.css)(?:\?[^"\s]*)?)"/g);
  const urls = [...names].map(([, name]) => new URL(name, page).href);
  const parts = urls.filter((url) => PARTS.test(nameOf(url)));
  return parts.some((url) => nameOf(url).startsWith("editor.js")) ? parts : [];
}

function isHtml(response: Response): boolean {
  return /html/.test(response.headers.get("Content-Type") ?? "");
}

/** As seen from this worker's folder. */
function nameOf(url: string): string {
  return url.startsWith(HOME) ? url.slice(HOME.length) : "";
}

/** A browser opens the folder, the installed app the page's file in it: the same page, cached once. */
function keyOf(url: string): string {
  return url.replace(/\/index\.html$/, "/");
}
