import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { BrowserContext, Page } from "@playwright/test";
import { editorReady, openEditor, PROJECT, stacks } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

/** The built page on an ordinary server, which names no age for its files. */
const siteTest = test.extend<{
  site: {
    address: string;
    headers: Record<string, string>;
    edit: (text: string) => string;
    isLoginOver: boolean;
  };
}>({
  site: async ({ address }, use) => {
    const site = { address: "", headers: {}, edit: (text: string) => text, isLoginOver: false };
    const server = createServer(async (request, response) => {
      if (site.isLoginOver && request.url !== "/manifest.json") {
        response.writeHead(302, { Location: "/manifest.json" }).end();
        return;
      }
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

/** In a window of its own: an address opened again in the same one counts as reloaded. */
async function visit(context: BrowserContext, address: string): Promise<Page> {
  for (const page of context.pages()) await page.close();
  const page = await context.newPage();
  await page.goto(address, { waitUntil: "networkidle" });
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await editorReady(page);
  return page;
}

siteTest("an update of the site reaches the tablet, page and script", async ({ context, site }) => {
  await visit(context, site.address);
  await visit(context, site.address);
  site.edit = (text) => text.replace("<title>", "<title>v2.0 ").replaceAll("v1.6", "v2.0");
  await expect(async () => {
    const page = await visit(context, site.address);
    await expect(page).toHaveTitle(/^v2.0/, { timeout: 1 });
    await expect(page.locator("#devInfo")).toContainText("v2.0", { timeout: 1 });
  }).toPass();
});

siteTest("the page outlives a login to its site", async ({ context, site }) => {
  await visit(context, site.address);
  await visit(context, site.address);
  site.isLoginOver = true;
  await visit(context, site.address);
  await visit(context, site.address);
});

siteTest("a page that carries a project and says so is never an old one", async ({ context, site }) => {
  await visit(context, site.address);
  await visit(context, site.address);
  site.headers = { "Cache-Control": "private, no-store" };
  const openProject = async (type: string) => {
    const project = `<xml><block type=&quot;${type}&quot;></block></xml>`;
    site.edit = (text) => text.replace('id="code_xml" value="', (input) => input + project);
    const page = await visit(context, site.address);
    return page.evaluate(() => window.rovanelPage.state.workspace?.getAllBlocks()[0]?.type);
  };
  // The page from before may come once more.
  await expect.poll(() => openProject("rovanel_start")).toBe("rovanel_start");
  expect(await openProject("rovanel_stop")).toBe("rovanel_stop");
});

test("the page works without network once it was opened twice", async ({ page, context }) => {
  await page.goto("/manifest.json");
  await page.evaluate(() => caches.open("old"));
  await openEditor(page, PROJECT);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await expect.poll(() => page.evaluate(() => caches.keys())).not.toContain("old");
  await page.reload({ waitUntil: "networkidle" });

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
