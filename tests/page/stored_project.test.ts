import type { Locator, Page } from "@playwright/test";
import {
  clickHidden,
  connectRobot,
  editorReady,
  fillHostInputs,
  openEditor,
  openFile,
  openStoppedEditor,
  PROJECT,
  paletteBlock,
  robotLines,
  stacks,
  storedProject,
  toast,
} from "../support/editor_page";
import { expect, type PageHand, test } from "../support/page_gestures";

const FROM_THE_FUTURE =
  '<xml><block type="from_the_future"></block><block type="rovanel_stop"></block></xml>';
const SLOT_FROM_THE_FUTURE =
  '<xml><block type="control_forever"><statement name="ELSE"><block type="rovanel_stop"></block></statement></block></xml>';
const HEAP_FROM_THE_FUTURE = `<xml><block type="from_the_future"></block>${["stop", "forward", "right"]
  .map((name) => `<block type="rovanel_${name}" x="300" y="300"></block>`)
  .join("")}</xml>`;

for (const [name, { host = "", stored, rows }] of Object.entries({
  "a project that can't be built": { stored: FROM_THE_FUTURE, rows: 1 },
  "a project that can't be built, whose rows lie on each other,": { stored: HEAP_FROM_THE_FUTURE, rows: 3 },
  "a project with a block in an unknown slot": { stored: SLOT_FROM_THE_FUTURE, rows: 1 },
  "the tablet's project, where the host's can't be built,": {
    host: FROM_THE_FUTURE,
    stored: PROJECT,
    rows: 1,
  },
  "the tablet's project, where the host's is no XML,": { host: "Error 500", stored: PROJECT, rows: 0 },
})) {
  test(`${name} stays stored until the user changes something`, async ({ page, finger }) => {
    await fillHostInputs(page, { code_xml: host });
    await openEditor(page, stored);
    await expect(page.locator(".toast-title")).toHaveText(["Faltan bloques"]);
    await expect(stacks(page)).toHaveCount(rows);
    await page.reload();
    await editorReady(page);
    await clickHidden(page, "savefileMobile");
    if (host) expect(await page.locator("#code_xml").inputValue()).toBe(host);
    expect(await storedProject(page)).toBe(stored);

    // The toast may still lie over the middle of the palette.
    await dragToCanvas(finger, paletteBlock(page, "rovanel_backward"));
    await finger.release();
    await clickHidden(page, "savefileMobile");
    expect(await page.locator("#code_xml").inputValue()).toContain("rovanel_backward");
    await page.goto("/manifest.json");
    expect(await storedProject(page)).toContain("rovanel_backward");
  });
}

for (const [where, readonly_val] of [
  ["the editor", "0"],
  ["a page that only shows it", "1"],
]) {
  test(`a row that was stored under another one, where it would drive unseen, comes into the open in ${where}`, async ({
    page,
  }) => {
    const stop = (rest: string) => `<block type="rovanel_stop" ${rest}</block>`;
    const row = stop(`x="300" y="300"><next>${stop(">")}</next>`);
    const project = `<xml>${stop('x="300" y="300">')}${row}</xml>`;
    await fillHostInputs(page, { readonly_val });
    await openEditor(page, project);
    await stacks(page).first().tap({ trial: true });
    await openFile(page, "tapado.xml", project);
    await expect(toast(page, "Abierto")).toBeVisible();
    await stacks(page).first().tap({ trial: true });
  });
}

for (const { what, heights } of [
  { what: "comes from a larger tablet", heights: [500, 600, 700] },
  { what: "has all rows at one place", heights: [500, 500, 500] },
  // The second one comes into the open, past where the third one lay.
  { what: "has one row under another", heights: [100, 100, 190] },
]) {
  test(`rows keep their order when a project opens that ${what}`, async ({ page }) => {
    await page.setViewportSize({ width: 800, height: 360 });
    const types = ["rovanel_stop", "control_forever", "control_wait"];
    const rows = types.map((type, index) => `<block type="${type}" x="60" y="${heights[index]}"></block>`);
    await openEditor(page, `<xml>${rows.join("")}</xml>`);
    await stacks(page).last().tap({ trial: true });
    const order = await page.evaluate(() => {
      return window.rovanelPage.state.workspace?.getTopBlocks(true).map(({ type }) => type);
    });
    expect(order).toEqual(types);
  });
}

test("stored text that is no project gives way to one", async ({ page }) => {
  await openEditor(page, "not XML");
  await page.goto("/manifest.json");
  expect(await storedProject(page)).toBe("<xml><variables/></xml>");
});

for (const [name, button, read, expected] of [
  [
    "saved",
    "savefileMobile",
    (page: Page) => page.locator("#code_xml").inputValue(),
    /name="SUBSTACK"><block type="rovanel_stop"/,
  ],
  ["loaded", "loadBtn", async (page: Page) => (await robotLines(page)).join(), /REPEAT\(4\){S;R/],
] as const) {
  test(`a block that is still in the hand is ${name} where it would land`, async ({ page, finger }) => {
    await openEditor(page, PROJECT);
    await connectRobot(page);
    await finger.press(paletteBlock(page, "rovanel_stop"));
    const place = await page.evaluate(() => {
      const blocks = window.rovanelPage.state.workspace?.getAllBlocks() ?? [];
      const inLoop = blocks.find(({ type }) => type === "rovanel_right")?.svgPath_.getBoundingClientRect();
      return { x: (inLoop?.left ?? 0) + 25, y: (inLoop?.top ?? 0) + 25 };
    });
    await finger.moveTo(place);
    await clickHidden(page, button);
    await expect.poll(() => read(page)).toMatch(expected);
  });
}

for (const [name, spoil] of [
  [
    "full",
    () => {
      Storage.prototype.setItem = () => {
        throw new DOMException("full", "QuotaExceededError");
      };
    },
  ],
  [
    "forbidden",
    () => {
      Object.defineProperty(window, "localStorage", {
        get: () => {
          throw new DOMException("forbidden", "SecurityError");
        },
      });
    },
  ],
] as const) {
  test(`where the tablet's storage is ${name}, the page says once what helps`, async ({ page, finger }) => {
    await openStoppedEditor(page);
    await page.evaluate(spoil);
    await page.clock.runFor(6000);
    await expect(page.locator(".toast")).toHaveCount(0);
    await dragToCanvas(finger, paletteBlock(page, "rovanel_stop"));
    await finger.release();
    await page.clock.runFor(5500);
    await expect(page.locator(".toast-message")).toHaveText([
      "Este tablet no puede guardar tu programa. Cárgalo al robot: él lo recuerda.",
    ]);
    await page.clock.runFor(20_000);
    await expect(page.locator(".toast")).toHaveCount(0);
  });
}

async function dragToCanvas(hand: PageHand, block: Locator): Promise<void> {
  await hand.press(block);
  await hand.moveTo({ x: 500, y: 500 });
}
