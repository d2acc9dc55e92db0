import { editorReady, openEditor, PROJECT, stacks } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

test("the page works without network once it was opened twice", async ({ page, context }) => {
  await page.goto("/manifest.json");
  await page.evaluate(() => caches.open("old"));
  await openEditor(page, PROJECT);
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  await expect.poll(() => page.evaluate(() => caches.keys())).not.toContain("old");
  await page.reload({ waitUntil: "networkidle" });

  await context.setOffline(true);
  const missing: string[] = [];
  page.on("requestfailed", (request) => missing.push(request.url()));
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
