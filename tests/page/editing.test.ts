import type { Locator, Page } from "@playwright/test";
import {
  connectRobot,
  openEditor,
  openStoppedEditor,
  paletteBlock,
  robotLines,
  stacks,
} from "../support/editor_page";
import { expect, type PageHand, test } from "../support/page_gestures";

const FORWARD =
  '<block type="rovanel_forward" id="ID" x="X" y="400"><value name="SECONDS"><shadow type="math_number"><field name="NUM">1</field></shadow></value></block>';

function forward(id: string, x: number): string {
  return FORWARD.replace("ID", id).replace("X", String(x));
}

function block(page: Page, id: string): Locator {
  return page.locator(`.tessarySvg [data-id="${id}"]`);
}

async function boxOf(locator: Locator) {
  const box = await locator.boundingBox();
  if (!box) throw new Error(`${locator} is not on the page`);
  return box;
}

/** Drags a block out of the palette until its left end is near the right end of another one. */
async function dragBehind(page: Page, hand: PageHand, type: string, other: Locator): Promise<void> {
  const from = await boxOf(paletteBlock(page, type));
  const to = await boxOf(other);
  await hand.press({ x: from.x + 20, y: from.y + 20 });
  await hand.move(to.x + to.width + 5 - from.x, to.y + 5 - from.y);
}

/** The events that reach the workspace from now on, as records. */
async function recordEvents(page: Page): Promise<() => Promise<Record<string, unknown>[]>> {
  const events = await page.evaluateHandle(() => {
    const seen: Record<string, unknown>[] = [];
    window.rovanelPage.state.workspace?.addChangeListener((event) => seen.push({ ...event }));
    return seen;
  });
  return () =>
    events.evaluate((seen) => JSON.parse(JSON.stringify(seen, (key, value) => (key === "xml" ? "" : value))));
}

for (const device of ["finger", "mouse"] as const) {
  test(`a program is put together from the palette with a ${device}`, async ({ page, finger, mouse }) => {
    const hand = { finger, mouse }[device];
    await openEditor(page);
    await hand.press(paletteBlock(page, "rovanel_start"));
    await hand.moveTo({ x: 300, y: 400 });
    await hand.release();
    await expect(stacks(page)).toHaveCount(1);

    const events = await recordEvents(page);
    await dragBehind(page, hand, "rovanel_forward", stacks(page));
    await expect(page.locator(".tessarySvg .tessaryInsertionMarker")).toBeVisible();
    await hand.release();
    await expect(stacks(page)).toHaveCount(1);
    // Not "endDrag": that of the first block may come only now.
    await expect.poll(async () => (await events()).some(({ newParentId }) => newParentId)).toBe(true);

    const program = await page.evaluate(() => {
      const [start] = window.rovanelPage.state.workspace?.getTopBlocks() ?? [];
      const next = start.getNextBlock();
      const from = start.getRelativeToSurfaceXY();
      const to = next?.getRelativeToSurfaceXY();
      return { id: start.id, type: next?.type, way: to && [to.x - from.x, to.y - from.y] };
    });
    expect(program).toMatchObject({ type: "rovanel_forward", way: [68, 0] });
    const seen = await events();
    const created = seen.find(({ type }) => type === "create");
    expect(created?.group).toBeTruthy();
    const joins = seen.filter(({ type, newParentId }) => type === "move" && newParentId === program.id);
    expect(joins).toEqual([expect.objectContaining({ group: created?.group })]);

    await connectRobot(page);
    await page.locator("#floatingLoadBtn").tap();
    await expect.poll(() => robotLines(page)).toEqual(["LD|F(1)"]);
    await page.keyboard.press("Control+z");
    await expect
      .poll(() => page.evaluate(() => window.rovanelPage.state.workspace?.getAllBlocks().length))
      .toBe(1);
  });
}

test("a finger types a number on the keypad, and the block shows what the robot will get", async ({
  page,
  finger,
}) => {
  await openEditor(
    page,
    `<xml><block type="control_repeat" id="repeat" x="100" y="300"><value name="TIMES"><shadow type="math_whole_number"><field name="NUM">4</field></shadow></value></block>${forward("far", 400)}</xml>`,
  );
  const events = await recordEvents(page);
  const keys = page.locator(".tessaryDropDownContent button");
  const input = page.locator(".tessaryHtmlInput");
  await finger.tap(block(page, "repeat").locator(".tessaryEditableText"));
  await expect(keys).toHaveText(["7", "8", "9", "4", "5", "6", "1", "2", "3", ".", "0", ""]);
  await expect(keys.nth(9)).toHaveAttribute("style", /visibility: hidden/);
  await finger.tap(keys.nth(6));
  await finger.tap(keys.nth(7));
  await expect(input).toHaveValue("12");
  const changes = async () => (await events()).filter(({ type }) => type === "change");
  expect(await changes()).toEqual([]);
  await finger.tap({ x: 900, y: 600 });
  await expect(input).toHaveCount(0);
  await expect
    .poll(changes)
    .toEqual([expect.objectContaining({ element: "field", name: "NUM", oldValue: "4", newValue: "12" })]);

  await finger.tap(block(page, "far").locator(".tessaryEditableText"));
  await expect(keys).toHaveCount(14);
  for (const key of "1-2") await finger.tap(keys.getByText(key, { exact: true }));
  await expect(input).toHaveValue("1-2");
  await finger.tap({ x: 900, y: 600 });
  await expect(block(page, "far").locator("text").first()).toHaveText("1");
});

test("a long number is cut on its block, and Tab leads to the next one", async ({ page, mouse }) => {
  const stack = forward("one", 100).replace(/<.block>$/, `<next>${forward("two", 0)}</next></block>`);
  await openEditor(page, `<xml>${stack}</xml>`);
  await mouse.tap(block(page, "one").locator(".tessaryEditableText").first());
  await page.keyboard.type("12345");
  await page.keyboard.press("Tab");
  const inputs = page.locator(".tessaryWidgetDiv input");
  await expect(inputs).toHaveCount(1);
  await expect(inputs).toHaveValue("1");
  await expect(block(page, "one").locator("text").first()).toHaveText("12…");
  await page.keyboard.press("Enter");
  await page.goto("/manifest.json");
  expect(await page.evaluate(() => localStorage["rovanelapp.last_xml"])).toContain(">12345<");
});

test("a long press opens the block's menu, and a second finger moves nothing", async ({
  page,
  finger,
  secondFinger,
}) => {
  await openStoppedEditor(page, `<xml>${forward("one", 100)}${forward("two", 400)}</xml>`);
  const copying = page.getByText("Duplicar");
  const { x, y } = await boxOf(block(page, "one"));
  await finger.press({ x: x + 20, y: y + 20 });
  await page.clock.runFor(700);
  await expect(copying).toHaveCount(0);
  await page.clock.runFor(100);
  await expect(copying).toBeVisible();
  await finger.release();
  await finger.tap(copying);
  await page.clock.runFor(100);
  await expect(stacks(page)).toHaveCount(3);

  const two = await boxOf(block(page, "two"));
  await finger.press({ x: x + 20, y: y + 20 });
  await finger.move(0, 100);
  await secondFinger.press({ x: two.x + 20, y: two.y + 20 });
  await secondFinger.move(0, 50);
  await secondFinger.release();
  await finger.move(0, 20);
  await finger.release();
  expect(await boxOf(block(page, "two"))).toEqual(two);
});

test("a finger may rest on a palette block before it pulls, and slip while it taps on a number", async ({
  page,
  finger,
}) => {
  await openStoppedEditor(page);
  const repeat = await boxOf(paletteBlock(page, "control_repeat"));
  await finger.press({ x: repeat.x + 12, y: repeat.y + 20 });
  await page.clock.runFor(900);
  await finger.move(-200, 300);
  await finger.release();
  await expect(stacks(page)).toHaveCount(1);

  const before = await boxOf(stacks(page));
  await finger.press(stacks(page).locator(".tessaryEditableText"));
  await finger.move(4, 5);
  await finger.release();
  await expect(page.locator(".tessaryDropDownContent button")).toHaveCount(12);
  expect(await boxOf(stacks(page))).toEqual(before);
});

for (const { what, blocks, width, height } of [
  { what: "a block on a phone", blocks: 1, width: 375, height: 667 },
  { what: "a row on a low screen", blocks: 4, width: 800, height: 360 },
]) {
  test(`each copy of ${what} has a place of its own`, async ({ page, mouse }) => {
    await page.setViewportSize({ width, height });
    const row = Array.from({ length: blocks }, (_, index) => forward(`${index}`, 80).replace("400", "250"));
    const nested = row.reduceRight((next, one) => one.replace(/<.block>$/, `<next>${next}</next></block>`));
    await openStoppedEditor(page, `<xml>${nested}</xml>`);
    const { x, y } = await boxOf(block(page, "0"));
    await mouse.tap({ x: x + 14, y: y + 12 });
    await page.keyboard.press("Control+c");
    for (let copies = 0; copies < 14; copies++) {
      await page.keyboard.press("Control+v");
      await page.clock.runFor(100);
    }
    const places = await stacks(page).evaluateAll((roots) =>
      roots.map((root) => {
        const { left, top } = root.getBoundingClientRect();
        return `${Math.round(left / 10)} ${Math.round(top / 10)}`;
      }),
    );
    expect(new Set(places).size).toBe(15);
  });
}

test("a swipe doesn't lead back to the page before, and two fingers don't enlarge this one", async ({
  page,
  finger,
  secondFinger,
}) => {
  await openEditor(page, `<xml>${forward("one", 100)}</xml>`);
  const before = page.url();
  await finger.tap(block(page, "one").locator(".tessaryEditableText"));
  await finger.press(page.locator(".tessaryHtmlInput"));
  await finger.move(500, 50);
  await finger.release();
  const keypad = await boxOf(page.locator(".tessaryDropDownContent"));
  await finger.press({ x: keypad.x + 2, y: keypad.y + 2 });
  await finger.move(600, 20, 4);
  await finger.release();

  const button = await boxOf(page.locator("#floatingLoadBtn"));
  await finger.press({ x: button.x + 20, y: button.y + 20 });
  await secondFinger.press({ x: button.x + 60, y: button.y + 20 });
  await secondFinger.move(0, -400);
  await secondFinger.release();
  await finger.release();
  await page.waitForTimeout(500);
  expect([page.url(), await page.evaluate(() => visualViewport?.scale)]).toEqual([before, 1]);
});

test.describe("on a phone", () => {
  test.use({ isMobile: true, viewport: { width: 800, height: 360 } });

  test("a number at the edge of the screen doesn't shrink the page for good", async ({ page, finger }) => {
    await openEditor(page, `<xml>${forward("edge", 1190).replace('y="400"', 'y="150"')}</xml>`);
    const { x, y } = await boxOf(block(page, "edge").locator(".tessaryEditableText"));
    await finger.tap({ x: x + 5, y: y + 10 });
    // By then the browser has fitted the page to what stands out of it.
    await page.waitForTimeout(500);
    await finger.tap({ x: 300, y: 200 });
    await expect(page.locator(".tessaryHtmlInput")).toHaveCount(0);
    expect(await page.evaluate(() => window.innerWidth)).toBe(800);
  });
});

test("a menu with room for its lines neither scrolls nor shrinks under the mouse", async ({ page }) => {
  await openEditor(page);
  await page.mouse.click(500, 500, { button: "right" });
  const menu = page.locator(".tessaryContextMenu");
  const heights = () => menu.evaluate((element) => [element.clientHeight, element.scrollHeight]);
  const [height] = await heights();
  await page.mouse.move(520, 520);
  expect(await heights()).toEqual([height, height]);
});
