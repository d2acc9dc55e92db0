import { QUIET_FLAGS } from "../../scripts/chromium.mjs";
import { RADIO_FLAGS, RadioRobot } from "../support/bluetooth_radio";
import { openProject, PROJECT, toast } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

const PROGRAM = "LD|F(1);REPEAT(4){R(0.5)}\n";

test.use({
  launchOptions: async ({ launchOptions }, use) =>
    use({ ...launchOptions, args: [...QUIET_FLAGS, ...RADIO_FLAGS] }),
});

test("the browser's own Bluetooth carries a program, a lost link and its return", async ({ page }) => {
  const mainButton = page.locator("#floatingLoadBtn");
  const robot = await RadioRobot.appear(page);
  await openProject(page, PROJECT);
  await mainButton.tap();
  await expect(mainButton).toHaveText("Cargar al robot");
  await mainButton.tap();
  await expect.poll(() => robot.received).toBe(PROGRAM);

  await robot.breakLink();
  await expect(mainButton).toHaveText("Conectando...");
  await robot.comeBack();
  await expect(mainButton).toHaveText("Cargar al robot");

  // The child doesn't wait for the page, which has just begun to look for the robot again.
  robot.fallSilent();
  await robot.breakLink();
  await robot.comeBack();
  await expect.poll(() => robot.waiting).toBe(1);
  await mainButton.tap();
  await expect.poll(() => robot.waiting).toBe(2);
  await robot.answer();
  await expect(mainButton).toHaveText("Cargar al robot");

  robot.received = "";
  robot.fallSilent();
  await mainButton.tap();
  await expect.poll(() => robot.received).toBe(PROGRAM);
  await page.locator("#floatingReleaseBtn").tap();
  await expect(toast(page, "Cargar")).toContainText("Conexion perdida durante envio");
  await expect(toast(page, "Robot liberado")).toBeVisible();
});
