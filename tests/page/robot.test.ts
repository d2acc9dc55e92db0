import {
  clickHidden,
  connectRobot,
  editorReady,
  openEditor,
  openFile,
  openStoppedEditor,
  PROJECT,
  paletteBlock,
  robotLines,
  stacks,
  toast,
} from "../support/editor_page";
import { expect, test } from "../support/page_gestures";
import type { RobotStep } from "../support/virtual_robot";

test("from the first tap to a driving robot, and on to the next tablet", async ({ page }) => {
  const complaints: string[] = [];
  page.on("pageerror", (error) => complaints.push(String(error)));
  page.on("console", (message) => {
    if (["error", "warning"].includes(message.type())) complaints.push(message.text());
  });
  const mainButton = page.locator("#floatingLoadBtn");
  const releaseButton = page.locator("#floatingReleaseBtn");
  await openStoppedEditor(page, PROJECT);
  await expect(mainButton).toHaveText("Conectar");
  await expect(releaseButton).toBeHidden();
  await connectRobot(page);
  await expect(releaseButton).toHaveClass(/\bshow\b/);

  await mainButton.tap();
  await page.clock.runFor(100);
  await mainButton.tap();
  await page.clock.runFor(100);
  expect(await page.evaluate(() => window.virtualRobot.writes.map(({ text }) => text))).toEqual([
    "LD|F(1);REPEAT(4){R(0.5)}\n",
  ]);

  await page.evaluate(() => {
    window.virtualRobot.sendLine("DONE");
    window.virtualRobot.sendLine("ERR <b>x</b>");
  });
  await expect(page.locator(".toast")).toHaveCount(1);
  await expect(toast(page, "Robot").locator(".toast-message")).toHaveText("ERR <b>x</b>");
  await expect(page.locator("#toastContainer b")).toHaveCount(0);
  await page.clock.runFor(4399);
  await expect(page.locator(".toast")).toHaveCount(1);
  await page.clock.runFor(1);
  await expect(page.locator(".toast")).toHaveCount(0);

  await releaseButton.tap();
  await mainButton.tap();
  await page.clock.runFor(1000);
  await expect(toast(page, "Robot liberado")).toContainText("Listo para otro tablet");
  expect((await robotLines(page)).at(-1)).toBe("BYE|");
  await expect(mainButton).toHaveText("Conectar");
  await expect(releaseButton).toBeHidden();
  expect(await page.evaluate(() => window.virtualRobot.choosersOpened)).toBe(1);
  expect(complaints).toEqual([]);
});

test("a menu that lies over the main button leaves with the first tap on it", async ({ page }) => {
  await openEditor(page, PROJECT);
  await page.mouse.click(600, 500, { button: "right" });
  await expect(page.locator(".tessaryContextMenu")).toBeVisible();
  await connectRobot(page);
  await expect(page.locator(".tessaryContextMenu")).toBeHidden();
});

test("while a thumb holds the tablet, the other hand copies a row and connects the robot", async ({
  page,
  finger,
  secondFinger,
}) => {
  await openStoppedEditor(page, PROJECT);
  await finger.press({ x: 30, y: 600 });
  const { x = 0, y = 0 } = (await stacks(page).boundingBox()) ?? {};
  await secondFinger.hold({ x: x + 20, y: y + 20 }, 800);
  await secondFinger.tap(page.getByText("Duplicar"));
  await page.clock.runFor(100);
  await expect(stacks(page)).toHaveCount(2);
  const mainButton = page.locator("#floatingLoadBtn");
  await secondFinger.tap(mainButton);
  await expect(mainButton).toHaveText("Cargar al robot");
});

test("neither a second thumb on the main button nor a palm beside a drag connects the robot", async ({
  page,
  finger,
  secondFinger,
}) => {
  await openStoppedEditor(page, PROJECT);
  const mainButton = page.locator("#floatingLoadBtn");
  await finger.press({ x: 30, y: 600 });
  await secondFinger.hold(mainButton, 800);
  await finger.release();
  await finger.press(paletteBlock(page, "rovanel_stop"));
  await finger.move(0, 300);
  await secondFinger.tap(mainButton);
  await finger.release();
  await page.clock.runFor(1000);
  await expect(mainButton).toHaveText("Conectar");
});

test("what goes wrong with the link is told", async ({ page }) => {
  await openStoppedEditor(page);
  const mainButton = page.locator("#floatingLoadBtn");
  await page.evaluate(() => {
    window.virtualRobot.chooserClosed = true;
  });
  await mainButton.tap();
  await expect(mainButton).toHaveText("Conectar");
  await expect(page.locator(".toast")).toHaveCount(0);
  await clickHidden(page, "pingBtn");
  await expect(toast(page, "Sin robot")).toContainText("Conecta primero");

  await page.evaluate(() => {
    Object.assign(window.virtualRobot, {
      chooserClosed: false,
      connectDelay: 1500,
      silent: true,
    });
  });
  await mainButton.tap();
  await expect(mainButton).toHaveText("Conectando...");
  await page.clock.runFor(1500);
  await expect(mainButton).toHaveText("Cargar al robot");
  await mainButton.tap();
  await expect(toast(page, "Sin bloques")).toContainText("Arrastra bloques primero");
  await page.clock.runFor(500);
  await clickHidden(page, "pingBtn");
  await expect(page.locator("#pingBtn")).toBeDisabled();
  await page.clock.runFor(2000);
  await expect(toast(page, "Sin respuesta")).toContainText("Sin PONG en 2s");
  await expect(page.locator("#pingBtn")).toHaveText("Probar conexión");

  await page.evaluate(() => {
    window.virtualRobot.holdsLink = true;
  });
  await page.locator("#floatingReleaseBtn").tap();
  await page.clock.runFor(2000);
  await expect(toast(page, "Liberado (con aviso)")).toBeVisible();
  await expect(mainButton).toBeFocused();
});

const FLAG = "rovanel_start";
const STOP = "rovanel_stop";

/** A row of blocks, all with this number, at this height. */
function row(y: number, types: string[], number = "1"): string {
  const value = `<value name="SECONDS"><shadow type="math_number"><field name="NUM">${number}</field></shadow></value>`;
  return types.reduceRight((below, type) => {
    const next = below && `<next>${below}</next>`;
    return `<block type="${type}" x="60" y="${y}">${type === "rovanel_forward" ? value : ""}${next}</block>`;
  }, "");
}

test("what follows a flag drives the robot, and blocks put aside don't", async ({ page }) => {
  await openStoppedEditor(page);
  await connectRobot(page);
  const spareBlocks = toast(page, "Hay bloques sueltos");
  for (const [project, program, isWhole] of [
    [row(100, ["control_forever"]) + row(300, [FLAG, "rovanel_forward"]), "F(1)", false],
    [row(500, [FLAG, STOP]) + row(300, [FLAG, "rovanel_forward"]) + row(100, [FLAG]), "F(1);S", true],
    [row(100, ["rovanel_forward"]) + row(300, [STOP]) + row(500, [FLAG]), "F(1);S", true],
    [row(100, ["rovanel_forward"], "1.5e-7"), "F(0.00000015)", true],
    [row(100, ["rovanel_forward"], "-2e21"), "F(-2000000000000000000000)", true],
  ] as const) {
    await openFile(page, "proyecto.xml", `<xml>${project}</xml>`);
    await page.clock.runFor(6000);
    await page.locator("#floatingLoadBtn").tap();
    await expect.poll(() => page.evaluate(() => window.virtualRobot.program)).toBe(program);
    await expect(page.locator("#loadBtn")).toBeEnabled();
    await expect(spareBlocks).toHaveCount(isWhole ? 0 : 1);
  }
});

test("the program reaches the robot whole or not at all", async ({ page, finger }) => {
  await openStoppedEditor(page, PROJECT);
  await connectRobot(page);
  const mainButton = page.locator("#floatingLoadBtn");
  // A number that is being typed counts, and an emptied one is no number.
  await finger.tap(page.locator(".tessarySvg .tessaryEditableText").first());
  await finger.tap(page.locator(".tessaryNumPadButton", { hasText: "3" }));
  await mainButton.tap();
  await expect.poll(() => robotLines(page)).toEqual(["LD|F(3);REPEAT(4){R(0.5)}"]);
  await page.evaluate(() => {
    window.rovanelPage.state.workspace
      ?.getAllBlocks()
      .find(({ type }) => type === "math_number")
      ?.setFieldValue("", "NUM");
  });
  await page.clock.runFor(500);
  await mainButton.tap();
  await expect(toast(page, "Cargar")).toContainText("número");
  await openFile(page, "proyecto.xml", `<xml>${row(100, [FLAG, "control_stop"])}</xml>`);
  await expect(toast(page, "Abierto")).toBeVisible();
  await page.clock.runFor(500);
  await mainButton.tap();
  await expect(toast(page, "Cargar").filter({ hasText: "no conoce" })).toBeVisible();
  expect(await robotLines(page)).toHaveLength(1);
});

test("a robot that stops answering leaves no button dead", async ({ page }) => {
  const mainButton = page.locator("#floatingLoadBtn");
  const hangAt = (step: RobotStep) => page.evaluate((value) => window.virtualRobot.hangsAt.push(value), step);
  const answer = () => page.evaluate(() => window.virtualRobot.answer());
  await openStoppedEditor(page, PROJECT);

  await hangAt("connection");
  await mainButton.tap();
  await expect(mainButton).toHaveText("Conectando...");
  await page.clock.fastForward(25_000);
  await expect(toast(page, "Error BLE")).toContainText("El robot no contesta.");
  await expect(mainButton).toHaveText("Conectar");

  // Once the robot is on, nobody has to wait for the attempt to end.
  await mainButton.tap();
  await expect(mainButton).toHaveText("Conectando...");
  await page.clock.fastForward(1000);
  await mainButton.tap();
  await expect.poll(() => page.evaluate(() => window.virtualRobot.choosersOpened)).toBe(3);
  await answer();
  await expect(mainButton).toHaveText("Cargar al robot");

  // The arrow of the button drops until the load has ended, however long that takes.
  const dropsAfterEnd = async () => {
    const arrow = mainButton.locator(".icon");
    await arrow.evaluate((icon) => icon.getAnimations().map((animation) => animation.finish()));
    return arrow.evaluate((icon) => icon.getAnimations().length);
  };
  await hangAt("write");
  await mainButton.tap();
  await expect(page.locator("#loadBtn")).toBeDisabled();
  await expect.poll(dropsAfterEnd).toBe(1);
  await page.clock.fastForward(5000);
  await expect(toast(page, "Cargar")).toContainText("El robot no contesta.");
  await expect.poll(dropsAfterEnd).toBe(0);
  await answer();
  await mainButton.tap();
  await expect.poll(() => robotLines(page)).toContain("LD|F(1);REPEAT(4){R(0.5)}");

  // A failed load is told before the robot is called free.
  await page.clock.runFor(5000);
  await hangAt("write");
  await mainButton.tap();
  await page.locator("#floatingReleaseBtn").tap();
  await page.clock.runFor(2000);
  await expect(page.locator(".toast-title")).toHaveText(["Cargar", "Robot liberado"]);
});

const LONG_PROGRAM = Array(200).fill("S").join(";");
const LONG_PROJECT = `<xml>${row(220, [FLAG, ...Array(200).fill(STOP)])}</xml>`;

test("a program too long for one write reaches the robot whole", async ({ page }) => {
  await openEditor(page, LONG_PROJECT);
  await connectRobot(page);
  await page.locator("#floatingLoadBtn").tap();
  await expect.poll(() => page.evaluate(() => window.virtualRobot.program)).toBe(LONG_PROGRAM);
});

test("an app frees the robot when the page goes, and the next page ends the load that broke off", async ({
  page,
}) => {
  const mainButton = page.locator("#floatingLoadBtn");
  const connect = async () => {
    await mainButton.tap();
    await page.clock.runFor(1000);
    await expect(mainButton).toHaveText("Cargar al robot");
  };
  await openStoppedEditor(page, LONG_PROJECT, "", { native: true, lasting: true });
  await connect();
  await page.evaluate(() => {
    window.virtualRobot.operationDelay = 100;
  });
  await mainButton.tap();
  await page.clock.runFor(150);
  expect(await page.evaluate(() => window.virtualRobot.writes.length)).toBe(1);
  await page.reload();
  await editorReady(page);
  expect(await page.evaluate(() => window.virtualRobot.linked)).toBe(false);

  await connect();
  await mainButton.tap();
  await page.clock.runFor(1000);
  expect(await page.evaluate(() => window.virtualRobot.program)).toBe(LONG_PROGRAM);
});
