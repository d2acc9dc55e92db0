import { expect, type Locator, type Page } from "@playwright/test";
import { installVirtualRobot, type VirtualRobotOptions } from "./virtual_robot";

/** "F(1);REPEAT(4){R(0.5)}" */
export const PROJECT =
  '<xml><variables></variables><block type="rovanel_start" x="60" y="220"><next>' +
  '<block type="rovanel_forward"><value name="SECONDS"><shadow type="math_number"><field name="NUM">1</field></shadow></value><next>' +
  '<block type="control_repeat"><value name="TIMES"><shadow type="math_whole_number"><field name="NUM">4</field></shadow></value>' +
  '<statement name="SUBSTACK"><block type="rovanel_right"><value name="SECONDS"><shadow type="math_number"><field name="NUM">0.5</field></shadow></value></block></statement>' +
  "</block></next></block></next></block></xml>";

export const XML_KEY = "rovanelapp.last_xml";
export const NAME_KEY = "rovanelapp.last_name";

/** Opens the page with a robot in reach, as a tablet does that has stored this project. */
export async function openEditor(
  page: Page,
  project = "",
  name = "",
  robot: VirtualRobotOptions = {},
): Promise<void> {
  await page.addInitScript(installVirtualRobot, robot);
  await openProject(page, project, name);
}

/** Opens the page, whose time then passes only when the test moves its clock. */
export async function openStoppedEditor(
  page: Page,
  project?: string,
  name?: string,
  robot?: VirtualRobotOptions,
): Promise<void> {
  await page.clock.install();
  await openEditor(page, project, name, robot);
  await page.clock.pauseAt(Date.now() + 3_600_000);
}

/** Opens the page with the browser's own Bluetooth. */
export async function openProject(page: Page, project: string, name = ""): Promise<void> {
  // A page beside the editor: only there its storage can be written before it runs.
  const body = '<link rel="icon" href="data:,">';
  await page.route("/beside", (route) => route.fulfill({ contentType: "text/html", body }));
  await page.goto("/beside");
  await page.evaluate((entries) => Object.assign(localStorage, entries), {
    ...(project && { [XML_KEY]: project }),
    ...(name && { [NAME_KEY]: name }),
  });
  await page.goto("/");
  await editorReady(page);
}

export async function editorReady(page: Page): Promise<void> {
  await page.waitForFunction(() => window.rovanelPage?.state.workspace);
}

/** Puts values into the inputs that a host page fills before the editor runs. The offline worker keeps no such page. */
export async function fillHostInputs(page: Page, values: Record<string, string>): Promise<void> {
  const isEditor = ({ pathname }: URL) => pathname === "/";
  await page.context().route(isEditor, async (route) => {
    const response = await route.fetch();
    let body = await response.text();
    for (const [id, value] of Object.entries(values)) {
      body = body.replace(
        new RegExp(`(id="${id}" value=")[^"]*`),
        (_, start) => start + value.replaceAll('"', "&quot;"),
      );
    }
    const headers = { ...response.headers(), "cache-control": "no-store" };
    await route.fulfill({ response, headers, body });
  });
}

/** Opens a project file as a host page's button does. */
export async function openFile(page: Page, name: string, text: string): Promise<void> {
  const file = { name, mimeType: "application/xml", buffer: Buffer.from(text) };
  await page.locator("#openfileInput").setInputFiles(file);
}

/** What the tablet has stored; readable also after the page was left. */
export async function storedProject(page: Page): Promise<string | undefined> {
  const { origins } = await page.context().storageState();
  return origins[0]?.localStorage.find(({ name }) => name === XML_KEY)?.value;
}

export function paletteBlock(page: Page, type: string): Locator {
  return page.locator(`.tessaryFlyout [data-id="${type}"]`);
}

/** The stacks on the canvas. */
export function stacks(page: Page): Locator {
  return page.locator(".tessarySvg > .tessaryWorkspace > .tessaryBlockCanvas > g");
}

export function toast(page: Page, title: string): Locator {
  return page.locator(".toast", { has: page.getByText(title, { exact: true }) });
}

/** Clicks a control that the page's layout hides. */
export function clickHidden(page: Page, id: string): Promise<void> {
  return page.locator(`#${id}`).evaluate((element: HTMLElement) => element.click());
}

export async function connectRobot(page: Page): Promise<void> {
  await page.locator("#floatingLoadBtn").tap();
  await expect(page.locator("#floatingLoadBtn")).toHaveText("Cargar al robot");
}

/** The lines that reached the robot. */
export function robotLines(page: Page): Promise<string[]> {
  return page.evaluate(() => window.virtualRobot.lines);
}
