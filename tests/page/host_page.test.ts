import { readFileSync } from "node:fs";
import type { Page } from "@playwright/test";
import { openStoppedEditor, PROJECT, stacks } from "../support/editor_page";
import { expect, test } from "../support/page_gestures";

const [README, GUIDE, ACCOUNTS] = ["README.md", "docs/toolkit.md", "docs/accounts.md"].map((file) =>
  readFileSync(file, "utf8"),
);
/** The pages and scripts that they show. */
const samplesOf = (text: string) =>
  [...text.matchAll(/```(?:html|js)\n(.*?)```/gs)].map(([, sample]) => sample);
const [README_PAGE] = samplesOf(README);
const [GARDEN, MORE_RULES, SHOWN_PROGRAM] = samplesOf(GUIDE);
const [STORE_SCRIPT, LOG_OUT] = samplesOf(ACCOUNTS);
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

test("a host page runs what people build with blocks of its own", async ({ page, finger }) => {
  const faults = await openHostPage(page, GARDEN);
  for (const [words, x, y] of [
    ["when Run", 400, 0],
    ["in each of", 400, -55],
    ["water", 412, 25],
    ["thirsty", 450, -100],
  ] as const) {
    await finger.press(page.locator(".tessaryFlyout .tessaryDraggable", { hasText: words }));
    await finger.move(x, y);
    await finger.release();
  }
  await finger.tap(page.locator("#run"));
  await expect(page.locator("#garden")).toHaveText("💧 5 💧 5 💧 5");
  expect(faults).toEqual([]);
});

test("a host page runs no code that a project brings as a number, text or variable", async ({ page }) => {
  const code = "0) || 0)); document.title = `hurt`; ((Number(0";
  const values = [
    `<block type="data_variable"><field name="VARIABLE">score${code}</field></block>`,
    `<shadow type="text"><field name="TEXT">${code}</field></shadow>`,
    `<shadow type="math_number"><field name="NUM">${code}</field></shadow>`,
  ].map((value) => `<next><block type="garden_water"><value name="FLOWERS">${value}</value>`);
  const project = `<block type="garden_start">${values.join("")}${"</block></next>".repeat(3)}</block>`;
  const rules = `${MORE_RULES}
    Xml.domToWorkspace(Xml.textToDom(${JSON.stringify(`<xml>${project}</xml>`)}), workspace);`;
  const body = GARDEN.replace("inject }", "inject, Names, Xml }")
    .replace("const garden", () => `${rules} const garden`)
    .replace('Function("water"', 'Function("vars", "water"')
    .replace("program(", "program({}, ");
  const faults = await openHostPage(page, body);
  await page.locator("#run").click();
  await expect(page.locator("#garden")).toHaveText("💧 0 💧 0 💧 0");
  expect([await page.title(), ...faults]).toEqual([""]);
});

test("a finger scrolls a program that is only shown", async ({ page, finger }) => {
  const faults = await openHostPage(page, SHOWN_PROGRAM);
  const row = stacks(page).first();
  const before = await row.boundingBox();
  await finger.press(row);
  await finger.move(200, 0);
  await finger.release();
  await expect.poll(async () => (await row.boundingBox())?.x).toBeCloseTo((before?.x ?? 0) + 200, -1);
  expect(faults).toEqual([]);
});

/** Opens the editor in a site with accounts. Returns what it is given to store. Null leaves that unanswered. */
async function openAccount(page: Page, atSite: string, answers: (object | null)[]): Promise<string[]> {
  const sent: string[] = [];
  await page.route("/", async (route) => {
    if (route.request().method() === "PUT") {
      const answer = answers[sent.length];
      sent.push(route.request().postData() ?? "");
      return answer === null ? undefined : route.fulfill(answer);
    }
    const response = await route.fetch();
    const body = (await response.text())
      .replace('id="code_xml" value="', `$&${atSite.replaceAll('"', "&quot;")}`)
      .replace("</body>", () => `${STORE_SCRIPT}<script>${LOG_OUT}</script>`);
    await route.fulfill({ response, body });
  });
  await page.route("/logout", (route) => route.fulfill({ body: "Adiós" }));
  await openStoppedEditor(page, PROJECT);
  return sent;
}

const logOut = (page: Page) => page.addScriptTag({ content: "logOut();" });
const STORED = { status: 204 };

test("a log-out waits until the site has stored the project", async ({ page }) => {
  const loginRanOut = [{ status: 302, headers: { Location: "/?pupil=8" } }, { status: 200 }];
  const answers = [...loginRanOut, null, STORED];
  const sent = await openAccount(page, "", answers);
  page.on("dialog", (dialog) => dialog.accept());
  await logOut(page);
  await expect.poll(() => sent.length).toBe(3);
  await expect(page.getByText("Saliendo…")).toHaveCSS("position", "fixed");
  await page.clock.runFor(20_000);
  await page.waitForURL("/logout");
  expect(sent).toEqual(answers.map(() => expect.stringContaining("rovanel_start")));
});

test("a log-out leaves what another tab may have stored, where nothing was changed", async ({ page }) => {
  const sent = await openAccount(page, '<xml><block type="rovanel_start" x="5" y="5"/></xml>', []);
  await logOut(page);
  await page.waitForURL("/logout");
  expect(sent).toEqual([]);
});

test("a site gets the newest project at once, where the one before hangs", async ({ page }) => {
  const sent = await openAccount(page, "", [null, STORED, STORED]);
  const questions: string[] = [];
  page.on("dialog", (dialog) => {
    questions.push(dialog.message());
    return dialog.dismiss();
  });
  await page.locator("#savefileMobile").tap();
  await expect.poll(() => sent.length).toBe(1);
  await page.evaluate(() => window.rovanelPage.state.workspace?.clear());
  await page.locator("#savefileMobile").tap();
  await expect.poll(() => sent.length).toBe(2);
  await page.clock.runFor(20_000);
  await logOut(page);
  await page.waitForURL("/logout");
  // Once more after the first one, which could have arrived later.
  const newest = "<xml><variables/></xml>";
  expect([...sent.slice(1), ...questions]).toEqual([newest, newest]);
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
