import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { chromium, type Page } from "@playwright/test";
import { editorReady, openEditor, PROJECT, stacks } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

interface Site {
  address: string;
  headers: Record<string, string>;
  edit: (text: string) => string;
  /** Answers a file in the server's place, where it wants to. */
  answer: (file: string, response: ServerResponse) => boolean;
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
      if (site.answer(request.url ?? "", response)) return;
      const file = await fetch(new URL(request.url ?? "", address));
      const content = Buffer.from(await file.arrayBuffer()).toString("latin1");
      response.writeHead(file.status, {
        "Content-Type": file.headers.get("Content-Type") ?? "",
        "Last-Modified": "Wed, 01 Jan 2020 00:00:00 GMT",
        ...site.headers,
      });
      response.end(site.edit(content), "latin1");
    });
    await new Promise<void>((done) => server.listen(0, "127.0.0.1", done));
    site.address = `http://localhost:${(server.address() as AddressInfo).port}/`;
    await use(site);
    server.closeAllConnections();
    server.close();
  },
});

/** Opens the page twice, until the tablet has it. */
async function install(site: Site): Promise<void> {
  await site.visit(openVersion);
  await site.visit(async (page) => {
    await editorReady(page);
    await page.waitForFunction(() => caches.match(location.href));
  });
}

/** The version of the page and of its script. */
async function openVersion(page: Page): Promise<string> {
  await editorReady(page);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await page.waitForLoadState("networkidle");
  return page.evaluate(
    () => `${document.title.slice(0, 4)} ${document.getElementById("devInfo")?.textContent?.slice(0, 4)}`,
  );
}

const FIRST = "Rova v1.6";
const SECOND = "v2.0 v2.0";

function secondVersion(text: string): string {
  return text
    .replace(/(\?v=|\/\*! )[0-9a-f]{8}/g, "$100000002")
    .replace("<title>", "<title>v2.0 ")
    .replaceAll("v1.6", "v2.0");
}

const lost = (response: ServerResponse) => response.destroy();
const login = (response: ServerResponse) =>
  response.writeHead(200, { "Content-Type": "text/html", "Cache-Control": "no-store" }).end("<h1>Wifi</h1>");

for (const { server, headers, fails, how } of [
  { server: "names no age", headers: {}, fails: /editor\.js/, how: lost },
  {
    server: "names a long age",
    headers: { "Cache-Control": "max-age=31536000" },
    fails: /style\.css/,
    how: lost,
  },
  { server: "hides behind a login", headers: {}, fails: /./, how: login },
  { server: "never answers", headers: {}, fails: /./, how: () => {} },
]) {
  siteTest(`an update comes whole or not at all from a server that ${server}`, async ({ site }) => {
    site.headers = headers;
    await install(site);

    site.edit = secondVersion;
    site.answer = (file, response) => {
      if (fails.test(file)) how(response);
      return fails.test(file);
    };
    for (let visit = 0; visit < 2; visit++) {
      const version = await site.visit(async (page) => {
        await editorReady(page);
        return page.locator("#devInfo").textContent();
      });
      expect(version).toContain("v1.6");
    }

    site.answer = () => false;
    await expect.poll(() => site.visit(openVersion)).toBe(SECOND);
    site.answer = (_file, response) => Boolean(lost(response));
    expect(await site.visit(openVersion)).toBe(SECOND);
  });
}

siteTest("the worker leaves the rest of the site alone", async ({ site }) => {
  await site.visit(openVersion);
  let visitor = "Ana";
  site.answer = (file, response) => {
    if (!file.startsWith("/perfil")) return false;
    response.writeHead(200, { "Content-Type": "text/html" }).end(`<p>${visitor}</p>`);
    return true;
  };
  const read = async (page: Page) => {
    await page.evaluate(() => caches.open("other-app"));
    const data = await page.evaluate(async () => (await fetch("/perfil-datos")).text());
    return [await page.locator("p").textContent(), data, await page.evaluate(() => caches.keys())];
  };
  await site.visit(read, "perfil");
  visitor = "Berta";
  const [name, data, kept] = await site.visit(read, "perfil");
  expect([name, data]).toEqual(["Berta", "<p>Berta</p>"]);
  expect(kept).toContain("other-app");
});

siteTest("the page outlives a login to its site", async ({ site }) => {
  await install(site);
  site.answer = (file, response) => {
    if (file === "/manifest.json") return false;
    response.writeHead(302, { Location: "/manifest.json" }).end();
    return true;
  };
  expect(await site.visit(openVersion)).toBe(FIRST);
  expect(await site.visit(openVersion)).toBe(FIRST);
});

siteTest("a page that carries a project and says so is never an old one", async ({ site }) => {
  await install(site);
  site.headers = { "Cache-Control": "private, no-store" };
  const openProject = (type: string) => {
    const project = `<xml><block type=&quot;${type}&quot;></block></xml>`;
    site.edit = (text) => text.replace('id="code_xml" value="', (input) => input + project);
    return site.visit(async (page) => {
      await openVersion(page);
      return page.evaluate(() => window.rovanelPage.state.workspace?.getAllBlocks()[0]?.type);
    });
  };
  // The page from before may come once more.
  await expect.poll(() => openProject("rovanel_start")).toBe("rovanel_start");
  expect(await openProject("rovanel_stop")).toBe("rovanel_stop");
});

test("the page works without network once it was opened twice", async ({ page, context }) => {
  await page.goto("/manifest.json");
  await page.evaluate(() => caches.open("rovanelapp-v0"));
  await openEditor(page, PROJECT);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await expect.poll(() => page.evaluate(() => caches.keys())).not.toContain("rovanelapp-v0");
  await page.reload({ waitUntil: "networkidle" });
  await page.waitForFunction(() => caches.match(location.href));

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
