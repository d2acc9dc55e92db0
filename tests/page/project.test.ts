import { readFile } from "node:fs/promises";
import {
  clickHidden,
  editorReady,
  openEditor,
  openFile,
  openStoppedEditor,
  PROJECT,
  paletteBlock,
  stacks,
  storedProject,
  toast,
  XML_KEY,
} from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

test("a project is saved as a file and on the tablet", async ({ page }) => {
  await openStoppedEditor(page, PROJECT);
  for (const [name, fileName] of [
    ["Robot: dos/final", "Robot_ dos_final.xml"],
    ["a<>|b", "a_b.xml"],
    ["  ", "Mi Robot Explorador.xml"],
    [`?${"x".repeat(99)}`, `_${"x".repeat(79)}.xml`],
  ]) {
    await page.locator("#projectName").evaluate((field: HTMLInputElement, text) => {
      field.value = text;
    }, name);
    const [download] = await Promise.all([
      page.waitForEvent("download"),
      page.locator("#savefileMobile").tap(),
    ]);
    expect(download.suggestedFilename()).toBe(fileName);
    const text = await readFile(await download.path(), "utf8");
    expect(text).toContain("control_repeat");
    await expect(page.locator("#code_xml")).toHaveValue(text);
    expect(await page.evaluate((key) => localStorage[key], XML_KEY)).toBe(text);
  }
  await expect(toast(page, "Guardado").first()).toContainText("XML descargado");
});

test("a file opens in one step, or leaves the program as it was", async ({ page }) => {
  await openStoppedEditor(page, PROJECT);
  const program = () =>
    page.evaluate(() =>
      window.rovanelPage.state.workspace
        ?.getAllBlocks()
        .filter((block) => !block.isShadow())
        .map(({ type }) => type.replace("rovanel_", ""))
        .sort()
        .join(" "),
    );
  const before = "control_repeat forward right start";

  const fromTheFuture = '<block type="rovanel_stop"></block><block type="from_the_future"></block>';
  for (const text of ["no XML", "<xml><hola/></xml>", "<xml>hola</xml>", `<xml>${fromTheFuture}</xml>`]) {
    await openFile(page, "roto.xml", text);
    await expect(toast(page, "Error").last()).toContainText("XML no valido");
    await toast(page, "Error").locator("button").tap();
    await page.clock.runFor(300);
    await expect(page.locator(".toast")).toHaveCount(0);
    expect(await program()).toBe(before);
  }
  await page.keyboard.press("Control+z");
  expect(await program()).toBe(before);

  for (const prolog of ["", '<?xml version="1.0"?>\n<!-- <xml> -->\n']) {
    await openFile(page, "Mi Robot.xml.XML", `${prolog}<xml><block type="rovanel_stop"></block></xml>`);
    await toast(page, "Abierto").locator("button").tap();
    await page.clock.runFor(300);
    await expect(page.locator(".toast")).toHaveCount(0);
    await expect(page.locator("#projectName")).toHaveValue("Mi Robot.xml");
    expect(await program()).toBe("stop");
  }
  await page.keyboard.press("Control+z");
  await page.keyboard.press("Control+z");
  await expect.poll(program).toBe(before);
});

test("one undo takes back a file in which many rows lay at one place", async ({ page }) => {
  await openEditor(page, PROJECT);
  await openFile(
    page,
    "lleno.xml",
    `<xml>${'<block type="rovanel_stop" x="60" y="200"></block>'.repeat(60)}</xml>`,
  );
  await expect(stacks(page)).toHaveCount(60);
  await page.keyboard.press("Control+z");
  await expect(stacks(page)).toHaveCount(1);
});

test("what can be neither saved nor read is told", async ({ page }) => {
  await openStoppedEditor(page, PROJECT);
  await page.evaluate(() => {
    const fail = () => {
      throw new Error("refused");
    };
    URL.createObjectURL = fail;
    File.prototype.text = async () => fail();
  });
  await page.locator("#savefileMobile").tap();
  await expect(page.locator(".toast-message")).toHaveText(["No se pudo guardar"]);
  await openFile(page, "proyecto.xml", "<xml></xml>");
  await expect(page.locator(".toast-message")).toHaveText([
    "No se pudo guardar",
    "No se pudo leer el archivo",
  ]);
  await expect(stacks(page)).toHaveCount(1);
});

test("autosave disturbs nobody, and nothing is lost when the page is left", async ({ page, finger }) => {
  await page.clock.install();
  await openEditor(page, PROJECT);
  await page.clock.runFor(1000);
  await finger.tap(page.locator(".tessarySvg .tessaryEditableText").first());
  await finger.tap(page.locator(".tessaryNumPadButton", { hasText: "7" }));
  await page.clock.runFor(5000);
  await expect(page.getByRole("textbox", { name: "Avanzar" })).toHaveValue("7");
  expect(await storedProject(page)).not.toContain(">7<");
  await page.goto("/manifest.json");
  expect(await storedProject(page)).toContain(">7<");

  await page.goto("/");
  await page.clock.runFor(1000);
  await editorReady(page);
  await finger.press(paletteBlock(page, "rovanel_stop"));
  await finger.moveTo({ x: 500, y: 600 });
  await page.clock.runFor(5000);
  expect(await storedProject(page)).not.toContain("rovanel_stop");
  await page.goto("/manifest.json");
  expect(await storedProject(page)).toContain("rovanel_stop");

  await page.goto("/");
  await page.clock.runFor(1000);
  await editorReady(page);
  await finger.release();
  await finger.press(paletteBlock(page, "rovanel_backward"));
  await finger.moveTo({ x: 500, y: 400 });
  // An app that is swiped away tells its page only that it is hidden.
  await page.evaluate(() => {
    Object.defineProperty(document, "hidden", { value: true });
    document.dispatchEvent(new Event("visibilitychange"));
  });
  expect(await storedProject(page)).toContain("rovanel_backward");
});

test("a window that was left open stores its old program over a newer one only by the green button", async ({
  page,
  context,
}) => {
  await openEditor(page, PROJECT);
  await page.evaluate(() => dispatchEvent(new Event("pagehide")));
  const newer = await context.newPage();
  await newer.goto("/");
  await editorReady(newer);
  await newer.evaluate(() => window.rovanelPage.state.workspace?.clear());
  await newer.close({ runBeforeUnload: true });
  await expect.poll(() => storedProject(page)).toBe("<xml><variables/></xml>");
  await page.evaluate(() => dispatchEvent(new Event("pagehide")));
  expect(await storedProject(page)).toBe("<xml><variables/></xml>");
  await clickHidden(page, "savefileMobile");
  expect(await storedProject(page)).toContain("rovanel_forward");
});

test("a window that comes back shows what was built in another one since, unless it has changes of its own", async ({
  page,
  context,
}) => {
  const comeBack = () => page.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  const storeElsewhere = async (project: string) => {
    await other.evaluate(([key, text]) => localStorage.setItem(key, text), [XML_KEY, project]);
    await expect.poll(() => page.evaluate((key) => localStorage[key], XML_KEY)).toBe(project);
  };
  await openStoppedEditor(page, PROJECT.replace('x="60"', 'x="900"'));
  await page.evaluate(() => dispatchEvent(new Event("pagehide")));
  const place = await stacks(page).getAttribute("transform");
  const other = await context.newPage();
  await other.goto("/manifest.json");
  // The narrower view moves the row, which is no change of the program.
  await page.setViewportSize({ width: 360, height: 800 });
  await expect(async () => {
    await page.clock.runFor(100);
    expect(await stacks(page).getAttribute("transform")).not.toBe(place);
  }).toPass();
  await storeElsewhere('<xml><block type="rovanel_stop"></block><block type="rovanel_left"></block></xml>');
  await comeBack();
  await page.clock.runFor(600);
  await expect(toast(page, "Tu último programa")).toBeVisible();
  await expect(stacks(page)).toHaveCount(2);

  await page.keyboard.press("Control+z");
  await expect(stacks(page)).toHaveCount(1);
  await storeElsewhere('<xml><block type="rovanel_stop"></block></xml>');
  await comeBack();
  await page.clock.runFor(5600);
  expect(await storedProject(page)).toContain("control_repeat");

  const slotFromTheFuture = `<value name="ELSE"><block type="math_number"></block></value>`;
  const newer = `<xml><block type="rovanel_stop">${slotFromTheFuture}</block></xml>`;
  await storeElsewhere(newer);
  await comeBack();
  await page.clock.runFor(5600);
  expect(await storedProject(page)).toBe(newer);

  await storeElsewhere("<xml><variables/></xml>");
  await comeBack();
  await page.clock.runFor(5600);
  await expect(stacks(page)).toHaveCount(1);
  expect(await storedProject(page)).toContain("control_repeat");
});

test("the toolbar undoes, zooms and clears", async ({ page }) => {
  await openStoppedEditor(page, PROJECT);
  const zoom = page.locator("#zoomDisplay");
  await clickHidden(page, "zoomInBtn");
  await expect(zoom).toHaveText("108%");
  await clickHidden(page, "zoomFitBtn");
  await clickHidden(page, "zoomOutBtn");
  await expect(zoom).toHaveText("75%");

  await clickHidden(page, "clearBtn");
  await page.getByRole("button", { name: "Cancelar" }).tap();
  await page.clock.runFor(250);
  await expect(page.locator(".confirm-overlay")).toHaveCount(0);
  await expect(stacks(page)).toHaveCount(1);
  await clickHidden(page, "clearBtn");
  await page.getByRole("button", { name: "Si, limpiar" }).tap();
  await page.clock.runFor(300);
  await expect(toast(page, "Limpiado")).toContainText("Area de trabajo despejada");
  await expect(stacks(page)).toHaveCount(0);
  await expect(page.locator("#emptyPlaceholder")).toBeVisible();
  await clickHidden(page, "undoBtn");
  await expect(stacks(page)).toHaveCount(1);
  await clickHidden(page, "redoBtn");
  await expect(stacks(page)).toHaveCount(0);
});
