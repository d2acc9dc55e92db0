import { editorReady, openEditor, stacks } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

const PROJECT =
  '<xml><block type="control_repeat" x="60" y="420" collapsed="true"></block><block type="rovanel_stop" x="60" y="200">' +
  '<comment pinned="true" x="260" y="200" w="260" h="200">uno</comment></block></xml>';

test("a comment of a project keeps what is typed, also while its corner is pulled", async ({
  page,
  finger,
  mouse,
}) => {
  await openEditor(page, PROJECT);
  await expect(stacks(page)).toHaveCount(2);
  const text = page.locator(".tessaryBubbleCanvas textarea");
  await finger.tap(text);
  await page.keyboard.press("End");
  await page.keyboard.type(" dos");
  await mouse.press(page.locator(".tessaryBubbleCanvas .tessaryResizeLine").last());
  await mouse.move(-80, -140);
  await mouse.release();
  await page.keyboard.type(" tres");
  await finger.tap(page.locator('.tessaryBubbleCanvas [*|href$="comment-arrow-down.svg"]'));
  await page.keyboard.type(" cuatro");
  await page.reload();
  await editorReady(page);
  await expect(text).toHaveValue("uno dos tres");
});

test("a note that is dropped under a button of the page can be held again", async ({ page, finger }) => {
  await openEditor(page, '<xml><comment x="300" y="300" w="200" h="200">uno</comment></xml>');
  const bar = page.locator(".zorbicCommentTopBar");
  const button = page.locator("#floatingLoadBtn");
  await finger.press(bar);
  await finger.moveTo(button);
  await finger.release();
  const middle = async () => {
    const box = await bar.boundingBox();
    return box && box.x + box.width / 2;
  };
  await expect.poll(middle).toBeLessThan((await button.boundingBox())?.x ?? 0);
});
