import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { chromium, type Page } from "@playwright/test";
import { editorReady, openEditor, PROJECT, stacks } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

interface Site {
  address: string;
  headers: Record<string, string>;
  edit: (text: string, file: string) => string;
  /** Answers a file in the server's place, where it wants to. */
  answer: (file: string, response: ServerResponse, referrer?: string) => boolean;
  /** Opens the page in a browser that is started for it and closed again, on the same tablet each time. */
  visit<T>(look: (page: Page) => Promise<T>, path?: string): Promise<T>;
}

/** The built page on a server that names no age for its files, as most do. */
const siteTest = test.extend<{ site: Site }>({
  site: async ({ address, launchOptions }, use, testInfo) => {
    const site: Site = {
      address: "",
      headers: {},
      edit: (text) => text,
      answer: () => false,
      async visit(look, path = "") {
        const browser = await chromium.launchPersistentContext(testInfo.outputPath("tablet"), launchOptions);
        try {
          const page = browser.pages()[0] ?? (await browser.newPage());
          await page.goto(site.address + path, { waitUntil: "commit" });
          return await look(page);
        } finally {
          await browser.close();
        }
      },
    };
    const server = createServer(async (request, response) => {
      const name = request.url ?? "";
      if (site.answer(name, response, request.headers.referer)) return;
      const { ETag } = site.headers;
      if (ETag && ETag === request.headers["if-none-match"]) return response.writeHead(304).end();
      const file = await fetch(new URL(name, address));
      const content = Buffer.from(await file.arrayBuffer()).toString("latin1");
      response.writeHead(file.status, {
        "Content-Type": file.headers.get("Content-Type") ?? "",
        "Last-Modified": "Wed, 01 Jan 2020 00:00:00 GMT",
        Vary: "Accept-Encoding, Cookie",
        ...site.headers,
      });
      response.end(site.edit(content, name), "latin1");
    });
    await new Promise<void>((done) => server.listen(0, "127.0.0.1", done));
    site.address = `http://localhost:${(server.address() as AddressInfo).port}/`;
    await use(site);
    server.closeAllConnections();
    server.close();
  },
});

/** What the tablet keeps of the page, or of a file beside it. `waitForFunction` can't ask: a promise counts as true. */
function keptText(page: Page, file = "./"): Promise<string | undefined> {
  return page.evaluate(async (name) => (await caches.match(new URL(name, location.href)))?.text(), file);
}

/** Waits until the tablet keeps a page with this text. */
async function pageKept(page: Page, text = ""): Promise<void> {
  await editorReady(page);
  await expect.poll(() => keptText(page)).toContain(text);
}

const visitUntilKept = (site: Site, text: string) => site.visit((page) => pageKept(page, text));

/** Opens the page twice. */
async function install(site: Site): Promise<void> {
  await site.visit(async (page) => {
    await editorReady(page);
    await page.waitForFunction(() => navigator.serviceWorker.controller);
    await page.reload({ waitUntil: "commit" });
    await pageKept(page);
  });
}

/** The versions of the page and of its script, once the editor is there. */
async function openVersion(page: Page): Promise<string> {
  await editorReady(page);
  return page.evaluate(
    () => `${document.title.slice(0, 4)} ${document.getElementById("devInfo")?.textContent?.slice(0, 4)}`,
  );
}

const FIRST = "Rova v1.6";
const SECOND = "v2.0 v2.0";

function versionOf(number: number): (text: string) => string {
  return (text) =>
    text
      .replace(/(version=|\/\*! )[0-9a-f]{8}/g, `$10000000${number}`)
      .replace("<title>", `<title>v${number}.0 `)
      .replaceAll("v1.6", `v${number}.0`);
}
const secondVersion = versionOf(2);

const lost = (response: ServerResponse) => response.destroy();
const loseAll = (_file: string, response: ServerResponse) => {
  lost(response);
  return true;
};
const silent = () => {};
const login = (response: ServerResponse) =>
  response.writeHead(200, { "Content-Type": "text/html", "Cache-Control": "no-store" }).end("<h1>Wifi</h1>");
/** Without a length nobody can tell that the rest is missing. */
const sendHalf = (response: ServerResponse) =>
  response.socket?.end(
    'HTTP/1.1 200 OK\r\nContent-Type: text/html\r\n\r\n<script src="./editor.js?version=00000002"></script>',
  );
const leadAway = (response: ServerResponse) => response.writeHead(302, { Location: "/manifest.json" }).end();

for (const { server, headers, fails, how } of [
  { server: "names no age", headers: {}, fails: /editor\.js/, how: lost },
  {
    server: "names a long age",
    headers: { "Cache-Control": "max-age=31536000" },
    fails: /style\.css/,
    how: lost,
  },
  { server: "tells versions by their size", headers: { ETag: '"351335"' }, fails: /editor\.js/, how: lost },
  { server: "sends half of the page", headers: {}, fails: /^\/$/, how: sendHalf },
  { server: "sends the old script for a while", headers: {}, fails: /editor\.js/, how: undefined },
  { server: "answers with a login page", headers: {}, fails: /./, how: login },
  { server: "leads to a login", headers: {}, fails: /^(?!\/manifest)/, how: leadAway },
  { server: "never answers", headers: {}, fails: /./, how: silent },
]) {
  siteTest(`an update comes whole or not at all from a server that ${server}`, async ({ site }) => {
    site.headers = headers;
    await install(site);

    let failures = 0;
    site.edit = (text, file) => (!how && fails.test(file) ? text : secondVersion(text));
    site.answer = (file, response) => {
      if (!fails.test(file)) return false;
      failures++;
      how?.(response);
      return Boolean(how);
    };
    for (const visit of [1, 2]) {
      const version = await site.visit(async (page) => {
        const opened = await openVersion(page);
        await expect.poll(() => failures).toBeGreaterThanOrEqual(visit);
        return opened;
      });
      expect(version).toBe(FIRST);
    }

    site.edit = secondVersion;
    site.answer = () => false;
    const version = await site.visit(async (page) => {
      await pageKept(page, "<title>v2.0");
      site.answer = loseAll;
      await page.reload({ waitUntil: "commit" });
      return openVersion(page);
    });
    expect(version).toBe(SECOND);
  });
}

siteTest(
  "the installed app is updated where fonts are refused and its address leads elsewhere",
  async ({ site }) => {
    site.answer = (file, response) => {
      if (file === "/index.html") response.writeHead(301, { Location: "/" }).end();
      else if (file.startsWith("/fonts/")) response.writeHead(404).end();
      else return false;
      return true;
    };
    await install(site);
    site.edit = secondVersion;
    const version = await site.visit(async (page) => {
      await expect.poll(() => keptText(page)).toContain("<title>v2.0");
      return openVersion(page);
    }, "index.html");
    expect(version).toBe(FIRST);
    expect(await site.visit(openVersion, "index.html")).toBe(SECOND);
  },
);

siteTest("a tablet that has no room for three versions gets the third", async ({ site }) => {
  await install(site);
  site.edit = secondVersion;
  await site.visit(async (page) => {
    await pageKept(page, "<title>v2.0");
    site.edit = versionOf(3);
    site.answer = (file, response) => /editor\.js/.test(file) && loseAll(file, response);
    await page.reload({ waitUntil: "commit" });
    await editorReady(page);
    // The first one's script goes before the third one's has come.
    const scripts = () =>
      page.evaluate(async () => {
        const requests = await (await caches.open("rovanelapp-v1")).keys();
        return requests.filter(({ url }) => url.includes("editor.js")).length;
      });
    await expect.poll(scripts).toBe(1);
  });
});

siteTest("a browser without the worker shows an update whole, too", async ({ site }) => {
  site.headers = { "Cache-Control": "max-age=3600" };
  site.answer = (file, response) => {
    if (file !== "/sw.js") return false;
    response.writeHead(404).end();
    return true;
  };
  await site.visit(editorReady);
  site.edit = secondVersion;
  const version = await site.visit(async (page) => {
    await editorReady(page);
    await page.reload();
    return openVersion(page);
  });
  expect(version).toBe(SECOND);
});

siteTest("the worker leaves the rest of the site alone", async ({ site }) => {
  await install(site);
  let visitor = "Ana";
  site.answer = (file, response, referrer) => {
    if (!file.startsWith("/perfil")) return false;
    response.writeHead(200, { "Content-Type": "text/html" });
    response.end(`<a href="/perfil-2">${visitor}</a><p>${referrer}</p>`);
    return true;
  };
  const read = async (page: Page) => {
    await page.evaluate(() => caches.open("other-app"));
    const data = await page.evaluate(async () => (await fetch("/perfil-datos")).text());
    return [await page.locator("a").textContent(), data.includes(visitor)];
  };
  expect(await site.visit(read, "perfil")).toEqual(["Ana", true]);
  visitor = "Berta";
  expect(await site.visit(read, "perfil")).toEqual(["Berta", true]);
  await site.visit(async (page) => {
    await page.locator("a").click();
    await expect(page.locator("p")).toHaveText(`${site.address}perfil`);
    expect(await page.evaluate(() => caches.keys())).toContain("other-app");
    // Another editor's, in a folder of the same site.
    await page.evaluate(async () =>
      (await caches.open("rovanelapp-v1")).put("/b/editor.js", new Response("b")),
    );
  }, "perfil");
  site.edit = secondVersion;
  await visitUntilKept(site, "<title>v2.0");
  await site.visit(async (page) => expect(await keptText(page, "/b/editor.js")).toBe("b"));
});

siteTest("a page that carries a project and says so is never an old one", async ({ site }) => {
  await install(site);
  site.headers = { "Cache-Control": "private, no-store" };
  const openProject = (type: string) => {
    const project = `<xml><block type=&quot;${type}&quot;></block></xml>`;
    site.edit = (text) => text.replace('id="code_xml" value="', (input) => input + project);
    return site.visit(async (page) => {
      await editorReady(page);
      // The page from before comes once more, and goes.
      await expect.poll(() => keptText(page)).toBeUndefined();
      return page.evaluate(() => window.rovanelPage.state.workspace?.getAllBlocks()[0]?.type);
    });
  };
  await openProject("rovanel_start");
  expect(await openProject("rovanel_start")).toBe("rovanel_start");
  expect(await openProject("rovanel_stop")).toBe("rovanel_stop");
});

test("the page works without network once it was opened twice", async ({ page, context }) => {
  await page.goto("/manifest.json");
  await page.evaluate(() => caches.open("rovanelapp-v0"));
  await openEditor(page, PROJECT);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await expect.poll(() => page.evaluate(() => caches.keys())).not.toContain("rovanelapp-v0");
  await page.reload({ waitUntil: "networkidle" });
  await expect.poll(() => keptText(page)).toBeDefined();

  await context.setOffline(true);
  const missing: string[] = [];
  page.on("requestfailed", (request) => {
    // The browser fetches the icon of the tab when it likes, maybe before the worker keeps files.
    if (!request.url().endsWith("/icon-192.png")) missing.push(request.url());
  });
  // The folder, and the file at which the installed app starts.
  for (const address of ["/", "/index.html"]) {
    await page.goto(address);
    await editorReady(page);
    await expect(stacks(page)).toHaveCount(1);
  }
  expect(missing).toEqual([]);
  await page.goto("/otra.html");
  await expect(page.getByRole("heading")).toHaveText("Sin conexion");
  await expect(page.locator("p")).toHaveText("Recarga cuando vuelvas online.");
});
