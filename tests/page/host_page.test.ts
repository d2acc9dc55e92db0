import { readFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { stacks } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

const [README, GUIDE] = ["README.md", "docs/toolkit.md"].map((file) => readFileSync(file, "utf8"));
/** The pages that they show, both with stacked blocks. */
const [README_PAGE, GUIDE_PAGE] = [README, GUIDE].map((text) => /```html\n(.*?)```/s.exec(text)?.[1] ?? "");
/** What the guide adds for picture blocks. */
const ROW_OPTIONS = `horizontalLayout: true, toolbox: ${/'<xml>.*?<\/xml>'/.exec(GUIDE)?.[0]},`;

/** Opens a page beside the editor's own. Returns what goes wrong on it from then on. */
async function openHostPage(page: Page, body: string): Promise<string[]> {
  const faults: string[] = [];
  page.on("pageerror", (error) => faults.push(String(error)));
  page.on("response", (response) => {
    if (!response.ok()) faults.push(`${response.status()} ${response.url()}`);
  });
  await page.route("**/host.html", (route) => route.fulfill({ contentType: "text/html", body }));
  await page.goto("/host.html");
  return faults;
}

for (const { edition, body, categories, first, away } of [
  {
    edition: "stacked",
    body: README_PAGE,
    categories: "Motion Looks Sound Events Control Sensing Operators Variables My Blocks Extensions",
    first: "motion_movesteps",
    away: [400, 0],
  },
  {
    edition: "picture",
    body: README_PAGE.replace("vertical", "horizontal").replace("media:", `${ROW_OPTIONS} media:`),
    categories: "",
    first: "rovanel_start",
    away: [0, 250],
  },
]) {
  test(`a host page offers ${edition} blocks, and keeps its project`, async ({ page, finger }) => {
    const faults = await openHostPage(page, body);
    const names = page.locator(".zorbicCategoryMenuItemLabel");
    await expect.poll(async () => (await names.allTextContents()).join(" ")).toBe(categories);

    await finger.press(page.locator(".tessaryFlyout .tessaryDraggable").first());
    await finger.move(away[0], away[1]);
    await finger.release();
    await expect(stacks(page)).toHaveCount(1);
    await expect.poll(() => page.evaluate(() => localStorage.getItem("project"))).toContain(first);
    await page.reload();
    await expect(stacks(page)).toHaveCount(1);
    expect(faults).toEqual([]);
  });
}

test("a host page shows the program that people build with a block of its own", async ({ page, finger }) => {
  const faults = await openHostPage(page, GUIDE_PAGE);
  for (const words of ["blink", "repeat"]) {
    await finger.press(page.locator(".tessaryFlyout .tessaryDraggable", { hasText: words }));
    await finger.move(400, 0);
    await finger.release();
  }
  await expect(page.locator("#program")).toHaveText("blink(3); repeat (3) { }");
  expect(faults).toEqual([]);
});

test("a host page turns picture blocks into the robot's program", async ({ page }) => {
  await openHostPage(
    page,
    `<div id="editor"></div>
    <script type="module">
      import { inject, Rovascript2 } from "./toolkit/tessary_horizontal.js";
      const workspace = inject("editor", { media: "devices/rovanel-ubex/zorbic/media/" });
      workspace.newBlock("rovanel_forward");
      document.title = Rovascript2.workspaceToCode(workspace);
    </script>`,
  );
  await expect(page).toHaveTitle("F(2)");
});

test("a host page turns stacked blocks into a program of its own language", async ({ page }) => {
  await openHostPage(
    page,
    `<div id="editor"></div>
    <script type="module">
      import { Generator, inject, Names, Xml } from "./toolkit/tessary_vertical.js";
      const language = new Generator("Steps");
      language.init = (workspace) => {
        language.variableDB_ = new Names("");
        language.variableDB_.setVariableMap(workspace.getVariableMap());
      };
      language.data_setvariableto = (block) =>
        language.variableDB_.getName(block.getFieldValue("VARIABLE"), "VARIABLE") + " = " +
        language.valueToCode(block, "VALUE", 99);
      language.text = (block) => [block.getFieldValue("TEXT"), 0];
      const workspace = inject("editor", { media: "devices/rovanel-ubex/zorbic/media/" });
      const project = '<xml><block type="data_setvariableto"><field name="VARIABLE">my score</field>' +
        '<value name="VALUE"><shadow type="text"><field name="TEXT">7</field></shadow></value></block></xml>';
      Xml.domToWorkspace(Xml.textToDom(project), workspace);
      document.title = language.workspaceToCode(workspace);
    </script>`,
  );
  await expect(page).toHaveTitle("my_score = 7");
});

test("a host page speaks another language", async ({ page }) => {
  const body = README_PAGE.replace("inject,", "inject, ZorbicMsgs,")
    .replace(/(import .*\n)/, '$1  import "./toolkit/zorbic_msgs.js";\n  ZorbicMsgs.setLocale("ar");\n')
    .replace("media:", "rtl: true, media:");
  const faults = await openHostPage(page, body);
  await expect(page.locator(".zorbicCategoryMenuItemLabel").first()).toHaveText("الحركة");
  await expect(page.locator(".tessaryFlyout .tessaryDraggable").first()).toHaveText(/[\u0600-\u06FF]/);
  expect(faults).toEqual([]);
});

test("a site that allows only its own files shows the editor as others do", async ({ page, finger }) => {
  const [markup, script] = README_PAGE.split(/<script type="module">|<\/script>/);
  const files = {
    "host.js": { contentType: "text/javascript", body: script },
    "host.css": { contentType: "text/css", body: "#editor { height: 600px }" },
    "host.html": {
      contentType: "text/html",
      body: `${markup}<link rel="stylesheet" href="host.css"><script type="module" src="host.js"></script>`,
      headers: { "Content-Security-Policy": "default-src 'self'" },
    },
  };
  for (const [name, file] of Object.entries(files))
    await page.route(`**/${name}`, (route) => route.fulfill(file));
  await page.goto("/host.html");
  await expect(page.locator(".zorbicCategoryItemBubble").first()).toHaveCSS("width", "56px");

  // From here on: the example's own style is refused, and the first way of bringing the editor's.
  const refused: string[] = [];
  page.on("console", (message) => message.type() === "error" && refused.push(message.text()));
  await finger.press(page.locator(".tessaryFlyout .tessaryDraggable").first());
  await finger.move(400, 0);
  await finger.release();
  await finger.tap(stacks(page).locator("[data-argument-type='text number']"));
  await expect(page.locator(".tessaryNumPadButton").last()).toBeVisible();
  expect(refused).toEqual([]);
});

const LONG_NOTE = Array.from({ length: 40 }, (_, line) => `Paso ${line}`).join("&#10;");
const ANNOTATED_EXAMPLE = `
  <div id="editor" style="height: 700px"></div><p style="height: 900px"></p>
  <script type="module">
    import { inject, Xml } from "./toolkit/tessary_horizontal.js";
    const workspace = inject("editor", { media: "devices/rovanel-ubex/zorbic/media/", readOnly: true });
    const note = (text) => '<comment pinned="true">' + text + '</comment>';
    const project = '<xml><comment x="500" y="100" w="200" h="200">${LONG_NOTE}</comment>' +
      '<block type="rovanel_forward" x="100" y="300">' + note("Primero avanza un poco") +
      '<next><block type="rovanel_stop">' + note("Y luego se para del todo") + '</block></next></block></xml>';
    Xml.domToWorkspace(Xml.textToDom(project), workspace);
  </script>`;

test("in an annotated example notes answer a tap, and a swipe scrolls the long one, elsewhere the page", async ({
  page,
  finger,
}) => {
  await openHostPage(page, ANNOTATED_EXAMPLE);
  const notes = page.locator(".tessaryBubbleCanvas > g");
  await expect(notes).toHaveText([/Paso 0/, "Primero avanza un poco", "Y luego se para del todo"]);
  const covered = await notes.nth(1).boundingBox();
  await finger.tap({ x: (covered?.x ?? 0) + 10, y: (covered?.y ?? 0) + 10 });
  await expect(notes.last()).toHaveText("Primero avanza un poco");

  const text = page.locator("textarea");
  const bar = await page.locator(".zorbicCommentTopBar").boundingBox();
  for (const isOpen of [false, true]) {
    await finger.tap({ x: (bar?.x ?? 0) + 16, y: (bar?.y ?? 0) + 16 });
    await expect(text).toBeVisible({ visible: isOpen });
  }
  await finger.press(text);
  await finger.move(0, -80);
  await finger.release();
  await expect.poll(() => text.evaluate((area) => area.scrollTop)).toBeGreaterThan(40);

  for (const place of [page.locator(".tessaryDraggable").first(), { x: 300, y: 500 }]) {
    const scrolled = await page.evaluate(() => scrollY);
    await finger.press(place);
    await finger.move(0, -80);
    await finger.release();
    await expect.poll(() => page.evaluate(() => scrollY)).toBeGreaterThan(scrolled + 40);
  }
});

for (const edition of ["horizontal", "vertical"]) {
  test(`a sideways swipe over menus and editors doesn't leave a page with ${edition} blocks`, async ({
    page,
    finger,
    mouse,
  }) => {
    const body = `
      <div id="editor" style="width: 1000px; height: 700px"></div>
      <script type="module">
        import { inject, Xml } from "./toolkit/tessary_${edition}.js";
        const media = "devices/rovanel-ubex/zorbic/media/";
        const workspace = inject("editor", { media, horizontalLayout: ${edition === "horizontal"} });
        const note = '<xml><comment x="400" y="320" w="300" h="200">A note</comment></xml>';
        Xml.domToWorkspace(Xml.textToDom(note), workspace);
      </script>`;
    await page.route("**/*.html", (route) => route.fulfill({ contentType: "text/html", body }));
    await page.goto("/before.html");
    await page.goto("/lesson.html");
    const swipe = async (place: Parameters<typeof finger.press>[0]) => {
      await finger.press(place);
      await finger.move(500, 20);
      await finger.release();
      // The browser shows the page before only once its own animation has ended.
      await page.waitForTimeout(400);
      expect(page.url()).toContain("/lesson.html");
    };
    await swipe(page.locator(".zorbicCategoryMenuItem").first());
    await mouse.tap(page.locator(".tessaryFlyout [data-argument-type='text number']").first());
    await swipe(page.locator(".tessaryHtmlInput"));
    await finger.tap(page.locator("textarea"));
    await swipe(page.locator("textarea"));
    await page.mouse.click(400, 600, { button: "right" });
    await swipe(page.locator(".tessaryContextMenu"));
  });
}
