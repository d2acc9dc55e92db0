import { connectRobot, openEditor, openStoppedEditor, robotLines } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

test("a dialog shows plain text and answers when it is gone", async ({ page, mouse }) => {
  await openStoppedEditor(page);
  const answers: boolean[] = [];
  page
    .evaluate(() => window.rovanelPage.showConfirm({ title: "<i>" }))
    .then((answer) => answers.push(answer));
  await expect(page.locator(".confirm-title")).toHaveText("<i>");
  await expect(page.locator(".confirm-card button")).toHaveText(["Cancelar", "Confirmar"]);
  await mouse.tap(page.locator(".confirm-title"));
  await page.clock.runFor(300);
  await expect(page.locator(".confirm-overlay")).toHaveClass(/show/);
  await mouse.tap({ x: 5, y: 700 });
  await page.clock.runFor(249);
  await expect(page.locator(".confirm-overlay")).toHaveCount(1);
  expect(answers).toEqual([]);
  await page.clock.runFor(1);
  await expect(page.locator(".confirm-overlay")).toHaveCount(0);
  await expect.poll(() => answers).toEqual([false]);
});

test("a toast shows once, leaves presses to the blocks under it, and can be closed", async ({ page }) => {
  await openStoppedEditor(page);
  for (let times = 0; times < 3; times++) {
    await page.evaluate(() => window.rovanelPage.showToast("info", "aviso", "sobre la paleta", 9000));
  }
  await page.clock.runFor(100);
  await expect(page.locator(".toast")).toHaveCount(1);
  const middle = await page.locator(".toast.show .toast-title").boundingBox();
  const isPressed = await page.evaluate(
    ({ x, y }) => document.elementFromPoint(x, y)?.closest(".toast") !== null,
    { x: (middle?.x ?? 0) + 5, y: (middle?.y ?? 0) + 5 },
  );
  expect(isPressed).toBe(false);
  await page.locator(".toast-close").click();
  await page.clock.runFor(300);
  await expect(page.locator(".toast")).toHaveCount(0);
});

test("three toasts fit on a phone that lies on its side", async ({ page }) => {
  await page.setViewportSize({ width: 800, height: 360 });
  await openStoppedEditor(page);
  await page.evaluate(() => {
    for (const title of ["uno", "dos", "tres"]) {
      window.rovanelPage.showToast("error", title, "No se pudo conectar con el robot. ".repeat(2), 9000);
    }
  });
  await page.clock.runFor(100);
  await expect(page.locator(".toast.show").last()).toBeInViewport({ ratio: 1 });
});

test("a dialog fits on a small phone, however long its text", async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 480 });
  await openEditor(page);
  await page.evaluate(() => {
    window.rovanelPage.showConfirm({ title: "¿Limpiar todo?", text: "Se borra todo. ".repeat(60) });
  });
  await expect(page.locator(".confirm-card")).toBeInViewport({ ratio: 1 });
});

test("toasts stand below each other and go in the order they came", async ({ page }) => {
  await openStoppedEditor(page);
  await page.evaluate(() => {
    const { showToast } = window.rovanelPage;
    showToast("info", "uno", "", 300);
    showToast("warning", "dos", "con mensaje");
    showToast("success", "tres", "", 9000);
  });
  const titles = page.locator(".toast-title");
  await expect(titles).toHaveText(["uno", "dos", "tres"]);
  await expect(page.locator(".toast-message")).toHaveText(["con mensaje"]);
  await page.clock.runFor(700);
  await expect(titles).toHaveText(["dos", "tres"]);
  await page.clock.runFor(2699);
  await expect(titles).toHaveText(["dos", "tres"]);
  await page.clock.runFor(1);
  await expect(titles).toHaveText(["tres"]);
  await page.locator(".toast-close").evaluate((button: HTMLElement) => button.click());
  await page.clock.runFor(300);
  await expect(titles).toHaveCount(0);
});

test("the controls that the layout hides know the link as well", async ({ page }) => {
  await openEditor(page);
  await connectRobot(page);
  await expect(page.locator(".robot-status")).toHaveText("Conectado: ROVANEL-0001");
  await page.locator(".connection-btn.bluetooth").evaluate((button: HTMLElement) => button.click());
  await expect(page.locator(".confirm-text")).toHaveText("Conectado a ROVANEL-0001");
  await page.getByRole("button", { name: "Cerrar" }).tap();

  await page.evaluate(() => window.rovanelPage.showBleModal());
  await expect(page.locator("#bleDeviceName")).toHaveText("ROVANEL-0001");
  await expect(page.locator("#bleConnectBtn")).toBeHidden();
  await page.locator("#bleDisconnectBtn").tap();
  await expect(page.locator("#bleModal")).toBeHidden();
  await expect(page.locator(".robot-status")).toHaveText("Desconectado");
  expect(await robotLines(page)).toEqual(["BYE|"]);
});
