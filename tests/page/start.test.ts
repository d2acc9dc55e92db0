import { gzipSync } from "node:zlib";
import type { Response } from "@playwright/test";
import {
  clickHidden,
  editorReady,
  fillHostInputs,
  NAME_KEY,
  openEditor,
  PROJECT,
  paletteBlock,
  stacks,
  XML_KEY,
} from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

test("the last project comes back, in an editor that fits the window", async ({ page }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await openEditor(page, PROJECT, "Mi Robot");
  await expect(page.locator("#projectName")).toHaveValue("Mi Robot");
  await expect(page.locator("#emptyPlaceholder")).toBeHidden();
  await expect(page.locator("#devInfo")).toHaveText("v1.6 1024x768");
  await expect(stacks(page)).toHaveCount(1);
  await expect(page.locator(".tessaryFlyout .tessaryBlockCanvas > .tessaryDraggable")).toHaveCount(9);
  await page.setViewportSize({ width: 800, height: 360 });
  await expect(page.locator("#devInfo")).toHaveText("v1.6 800x360");
  await expect(page.locator(".tessarySvg")).toHaveAttribute("width", "800px");

  for (const [width, zoom] of [
    [480, 45],
    [481, 55],
    [1024, 65],
    [1025, 90],
  ]) {
    await page.setViewportSize({ width, height: 768 });
    await page.reload();
    await editorReady(page);
    await expect(page.locator("#zoomDisplay")).toHaveText(`${zoom}%`);
  }
});

test("every block stays in reach, also when the tablet is turned", async ({ page }) => {
  await page.setViewportSize({ width: 800, height: 360 });
  const blocks = [
    [1080, 300],
    [1050, 50],
  ].map(([x, y]) => `<block type="rovanel_stop" x="${x}" y="${y}"></block>`);
  await openEditor(page, `<xml>${blocks.join("")}</xml>`);
  const places = async () => {
    const all = await stacks(page).all();
    for (const stack of all) await stack.tap({ position: { x: 5, y: 5 }, trial: true });
    return Promise.all(all.map((stack) => stack.boundingBox()));
  };
  const before = await places();
  await page.setViewportSize({ width: 360, height: 800 });
  await places();
  await page.setViewportSize({ width: 800, height: 360 });
  await expect.poll(places).toEqual(before);
  await page.setViewportSize({ width: 360, height: 800 });
  await places();
  const palette = await page.locator(".tessaryFlyout").boundingBox();
  const saveButton = await page.locator("#savefileMobile").boundingBox();
  expect(saveButton?.y).toBeGreaterThan(palette?.height ?? 0);
});

test("a row that zooming with the wheel pushes out of the view comes back", async ({ page }) => {
  await openEditor(page, '<xml><block type="rovanel_stop" x="1200" y="700"></block></xml>');
  await page.mouse.move(300, 300);
  await page.keyboard.down("Control");
  await page.mouse.wheel(0, -300);
  await page.keyboard.up("Control");
  await stacks(page).tap({ position: { x: 25, y: 25 }, trial: true });
});

test("after a turn the blocks are as large as a new start would make them, unless somebody zoomed", async ({
  page,
}) => {
  const zoom = page.locator("#zoomDisplay");
  const place = () => stacks(page).boundingBox();
  await page.setViewportSize({ width: 800, height: 1280 });
  await openEditor(page, PROJECT);
  await page.setViewportSize({ width: 1280, height: 800 });
  await expect(zoom).toHaveText("90%");
  const turned = await place();
  await page.reload();
  await editorReady(page);
  expect(await place()).toEqual(turned);

  await clickHidden(page, "zoomInBtn");
  await page.setViewportSize({ width: 800, height: 1280 });
  await expect(page.locator("#devInfo")).toHaveText("v1.6 800x1280");
  await expect(zoom).toHaveText("108%");
});

test("undo doesn't take the restored project away", async ({ page }) => {
  await openEditor(page, PROJECT);
  await page.keyboard.press("Control+z");
  await expect(stacks(page)).toHaveCount(1);
});

test("the host page's project wins over the tablet's", async ({ page }) => {
  await fillHostInputs(page, { code_xml: '<xml><block type="rovanel_stop"></block></xml>' });
  await openEditor(page, PROJECT, "Mi Robot");
  await expect(stacks(page)).toHaveCount(1);
  await expect(page.locator("#projectName")).toHaveValue("Mi Robot Explorador");
  expect(await page.evaluate(() => window.rovanelPage.state.workspace?.getAllBlocks()[0].type)).toBe(
    "rovanel_stop",
  );
});

test("a read-only page has no palette, and leaves the tablet's project alone", async ({ page }) => {
  await fillHostInputs(page, { code_xml: PROJECT, readonly_val: "1" });
  await openEditor(page, "<xml>mine</xml>", "mine");
  await expect(stacks(page)).toHaveCount(1);
  await expect(page.locator(".tessaryFlyout")).toHaveCount(0);
  await page.locator("#savefileMobile").tap();
  const saved = await page.locator("#code_xml").inputValue();
  expect(saved).toContain("rovanel_start");
  expect(saved).not.toMatch(/deletable|movable|editable/);
  await page.goto("/manifest.json");
  expect(await page.evaluate((key) => localStorage[key], XML_KEY)).toBe("<xml>mine</xml>");
  expect(await page.evaluate((key) => localStorage[key], NAME_KEY)).toBe("mine");
});

test("the page runs in browsers from 2021", async ({ page, finger }) => {
  await page.addInitScript(() => {
    for (const [owner, newer] of [
      [Object, ["hasOwn", "groupBy"]],
      [Array.prototype, ["at", "findLast", "findLastIndex", "toSorted", "toReversed", "toSpliced", "with"]],
      [String.prototype, ["at", "isWellFormed"]],
      [window, ["structuredClone", "requestIdleCallback"]],
      [Crypto.prototype, ["randomUUID"]],
      [AbortSignal, ["timeout", "any"]],
    ] as const) {
      for (const name of newer) Reflect.deleteProperty(owner, name);
    }
  });
  const errors: Error[] = [];
  page.on("pageerror", (error) => errors.push(error));
  await page.clock.install();
  await openEditor(page, PROJECT);
  await finger.press(paletteBlock(page, "rovanel_stop"));
  await finger.moveTo({ x: 500, y: 600 });
  await finger.release();
  await expect(stacks(page)).toHaveCount(2);
  await finger.hold(stacks(page).last(), 800);
  await finger.tap(page.getByText("Eliminar bloque"));
  await expect(stacks(page)).toHaveCount(1);
  expect(errors).toEqual([]);
});

test("a first visit loads little", async ({ page }) => {
  const responses: Response[] = [];
  page.on("response", (response) => responses.push(response));
  await page.goto("/", { waitUntil: "networkidle" });
  const bytes = new Map<string, number>();
  // Not those that come later: their bodies can no longer be read once the test has ended.
  for (const response of [...responses]) {
    bytes.set(new URL(response.url()).pathname, gzipSync(await response.body()).length);
  }
  expect(bytes.get("/editor.js")).toBeLessThan(150_000);
  expect([...bytes.values()].reduce((sum, size) => sum + size)).toBeLessThan(400_000);
  // They would show after the blocks.
  expect([...bytes.keys()].filter((path) => path.includes("/icons/"))).toEqual([]);
});
