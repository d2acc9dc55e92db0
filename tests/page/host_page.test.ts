import { expect, test } from "../support/page_gestures";

const HOST_PAGE = `
  <div id="editor" style="width: 1000px; height: 700px"></div>
  <output></output>
  <script type="module">
    import { inject, Rovascript2 } from "./toolkit/tessary_horizontal.js";
    const media = "devices/rovanel-ubex/zorbic/media/";
    const workspace = inject("editor", { media, horizontalLayout: true });
    workspace.newBlock("rovanel_forward").initSvg();
    workspace.render();
    document.querySelector("output").value = Rovascript2.workspaceToCode(workspace);
  </script>`;

test("a host page needs one import and the media folder", async ({ page, finger }) => {
  const faults: string[] = [];
  page.on("pageerror", (error) => faults.push(String(error)));
  page.on("response", (response) => {
    if (!response.ok()) faults.push(`${response.status()} ${response.url()}`);
  });
  await page.route("**/host.html", (route) => route.fulfill({ contentType: "text/html", body: HOST_PAGE }));
  await page.goto("/host.html");

  await expect(page.locator(".zorbicCategoryMenuItemLabel")).toHaveText(["Events", "Control", "Karvo"]);
  await expect(page.locator("output")).toHaveText("F(2)");
  const canvas = page.locator(".tessarySvg > .tessaryWorkspace > .tessaryBlockCanvas > g");
  await expect(canvas).toHaveCount(1);
  await finger.press(page.locator(".tessaryFlyout .tessaryDraggable").first());
  await finger.move(0, 250);
  await finger.release();
  await expect(canvas).toHaveCount(2);
  await page.waitForLoadState("networkidle");
  expect(faults).toEqual([]);
});
