// Projects of a site with accounts, which the page opens from its input "code_xml".
import type { Page } from "@playwright/test";
import {
  clickHidden,
  editorReady,
  fillHostInputs,
  openEditor,
  PROJECT,
  paletteBlock,
  stacks,
} from "../support/editor_page";
import { expect, type PageHand, test } from "../support/page_gestures";

const OTHER_PROJECT = '<xml><block type="rovanel_stop"></block></xml>';

for (const [name, answers, rows, rowsAfterUndo] of [
  ["sends the project of before", () => [PROJECT], 3, 1],
  ["has stored what it got from the green button", (saved) => [saved.replaceAll("><", ">\n<")], 3, 2],
  ["has stored that only by the next reload", (saved) => [PROJECT, saved], 3, 2],
  ["fails once", () => ["Error 500", PROJECT], 3, 1],
  ["sends another project", () => [OTHER_PROJECT], 1, 1],
] satisfies [string, (saved: string) => string[], number, number][]) {
  test(`a reload gives ${rows} rows and one undo ${rowsAfterUndo} where the site ${name}`, async ({
    page,
    finger,
  }) => {
    await openSite(page);
    await addRow(page, finger, 300);
    await clickHidden(page, "savefileMobile");
    const saved = await page.locator("#code_xml").inputValue();
    await clickHidden(page, "savefileMobile");
    await addRow(page, finger, 600);
    for (const answer of answers(saved)) {
      await fillHostInputs(page, { code_xml: answer });
      await page.reload();
      await editorReady(page);
    }
    await expect(stacks(page)).toHaveCount(rows);
    await page.keyboard.press("Control+z");
    await expect(stacks(page)).toHaveCount(rowsAfterUndo);
  });
}

test("a reload leaves nothing to undo where only the view has moved the rows", async ({ page }) => {
  await openSite(page, PROJECT.replace('x="60"', 'x="900"'));
  await page.reload();
  await editorReady(page);
  await expect(stacks(page)).toHaveCount(1);
  expect(await page.evaluate(() => window.rovanelPage.state.workspace?.hasUndoStack())).toBe(false);
});

test("changes come back on the way back, but neither to the next pupil nor on the way back from there", async ({
  page,
  finger,
}) => {
  await openSite(page);
  await addRow(page, finger, 300);
  // This browser keeps no page that was left: the way back is the one of a page that was thrown away.
  await page.goto("/manifest.json");
  await page.goBack();
  await editorReady(page);
  await expect(stacks(page)).toHaveCount(2);

  await page.goto("/manifest.json");
  await page.goto("/");
  await editorReady(page);
  await expect(stacks(page)).toHaveCount(1);
  await page.reload();
  await editorReady(page);
  await expect(stacks(page)).toHaveCount(1);
  await page.goBack();
  await page.goBack();
  await editorReady(page);
  await expect(stacks(page)).toHaveCount(1);
});

interface Visit {
  /** Before the editor opens. */
  before?: (page: Page) => Promise<unknown>;
  /** Once the pupil has added a row. */
  after: (page: Page) => Promise<unknown>;
}

const COMES_BACK: Record<string, Visit> = {
  "a reload on a site that writes its own state into the history with each page": {
    before: (page) => page.addInitScript(() => history.replaceState(null, "")),
    after: (page) => page.reload(),
  },
  "a reload on a site that lets the browser scroll": {
    before: (page) =>
      page.addInitScript(() => {
        history.scrollRestoration = "auto";
      }),
    after: (page) => page.reload(),
  },
  "a reload after a link to # on such a site, where another page has stored its program since": {
    before: (page) =>
      page.addInitScript(() => {
        history.scrollRestoration = "auto";
      }),
    after: async (page) => {
      await page.evaluate(() => {
        dispatchEvent(new Event("beforeunload"));
        localStorage.setItem("rovanelapp.last_xml", "<xml><block></block></xml>");
        location.hash = "menu";
      });
      await page.reload();
    },
  },
  "a reload where the window has no room left to store anything": {
    after: async (page) => {
      await page.addInitScript(() => {
        Storage.prototype.setItem = () => {
          throw new DOMException("full", "QuotaExceededError");
        };
      });
      await page.reload();
    },
  },
  "a reload where the window may not store anything": {
    after: async (page) => {
      await page.addInitScript(() => Object.defineProperty(window, "sessionStorage", { value: null }));
      await page.reload();
    },
  },
  "the way back from another project of the site": {
    after: async (page) => {
      await page.goto("/?project=2");
      await editorReady(page);
      await page.goBack();
    },
  },
  "a closed tab that opens again, though Chrome's old answer calls it new": {
    before: (page) => giveOldAnswer(page, 0),
    after: async (page) => {
      await page.goto("/manifest.json");
      await page.goBack();
    },
  },
  "the end of the browser, where Android forgets the window's storage": {
    after: async (page) => {
      await page.goto("/manifest.json");
      await page.evaluate(() => sessionStorage.clear());
      await page.goBack();
    },
  },
  "a crash, where Chrome forgets the place's state, also of a page that it had opened ahead": {
    before: endUnheard,
    after: async (page) => {
      await page.addInitScript(() => {
        history.replaceState(null, "");
        history.scrollRestoration = "auto";
      });
      await page.reload();
    },
  },
  "a page that Safari had thrown away and calls new": {
    before: endUnheardInSafari,
    after: async (page) => {
      // As a link to "#" does in the page around the editor.
      await page.evaluate(() => history.pushState(null, ""));
      await page.goto("/");
    },
  },
  "a page that Safari had thrown away right after the way back to it": {
    before: actAsSafari,
    after: async (page) => {
      await page.evaluate(() => {
        for (const type of ["pagehide", "pageshow"]) {
          dispatchEvent(new PageTransitionEvent(type, { persisted: true }));
        }
        // The browser gives it no time to store more.
        Storage.prototype.setItem = () => {};
        Storage.prototype.removeItem = () => {};
      });
      await page.goto("/");
    },
  },
};

const STAYS_AWAY: Record<string, Visit> = {
  "at the same address in Safari": { before: actAsSafari, after: (page) => page.goto("/") },
  "whose page Firefox's old answer doesn't call new": {
    before: (page) => giveOldAnswer(page, 255),
    after: async (page) => {
      await page.goto("/manifest.json");
      await page.goto("/");
    },
  },
  "who had no network at first": { after: openAtSecondTry },
  "who had no network at first, after a crash": { before: endUnheard, after: openAtSecondTry },
  "after a crash in Safari": {
    before: endUnheardInSafari,
    after: async (page) => {
      await page.goto("/manifest.json");
      await page.goto("/");
    },
  },
  "who is sent to a login page in place of the one that Safari had thrown away": {
    before: endUnheardInSafari,
    after: async (page) => {
      // Its way on, by location.replace, leaves only the mark beside the state.
      await page.addInitScript(() => history.replaceState(null, ""));
      await page.goto("/");
    },
  },
  "who logs in at the editor's address, after Chrome had thrown the page away": {
    before: endUnheard,
    after: (page) => page.goto("/"),
  },
};

for (const [cases, outcome, rows] of [
  [COMES_BACK, "changes come back after", 2],
  [STAYS_AWAY, "changes don't come to the next pupil,", 1],
] as const) {
  for (const [name, { before, after }] of Object.entries(cases)) {
    test(`${outcome} ${name}`, async ({ page, finger }) => {
      await before?.(page);
      await openSite(page);
      // What a page has stored that Chrome opens ahead is gone when it shows it.
      await page.evaluate(() => sessionStorage.clear());
      await addRow(page, finger, 300);
      await after(page);
      await editorReady(page);
      await expect(stacks(page)).toHaveCount(rows);
    });
  }
}

test("the site's own state stays in the history", async ({ page }) => {
  await page.addInitScript(() => history.replaceState({ page: 1 }, ""));
  await openSite(page);
  expect(await page.evaluate(() => history.state)).toMatchObject({ page: 1 });
});

test("what the history keeps grows neither with each press of the green button nor past what Chrome restores", async ({
  page,
}) => {
  await openSite(page);
  const press = async () => {
    await clickHidden(page, "savefileMobile");
    return await page.evaluate(() => JSON.stringify(history.state).length);
  };
  const length = await press();
  await press();
  expect(await press()).toBeLessThan(length + 50);

  const field = page.locator("#projectName");
  const name = "ş".repeat(30_000);
  await field.evaluate((input: HTMLInputElement, value) => {
    input.value = value;
  }, name);
  expect(await press()).toBeLessThan(length);
  await page.reload();
  await editorReady(page);
  expect(await field.inputValue()).toBe(name);
});

async function openSite(page: Page, project = PROJECT): Promise<void> {
  await fillHostInputs(page, { code_xml: project });
  await openEditor(page);
}

/** Puts a block at this place, which is a row of its own there. */
async function addRow(page: Page, finger: PageHand, x: number): Promise<void> {
  await finger.press(paletteBlock(page, "rovanel_stop"));
  await finger.moveTo({ x, y: 500 });
  await finger.release();
}

/** As when the browser ends the page, by a crash or for want of memory: the page hears nothing of it. */
function endUnheard(page: Page) {
  return page.addInitScript(() => addEventListener("pagehide", (event) => event.stopImmediatePropagation()));
}

function actAsSafari(page: Page) {
  return page.addInitScript(() => Reflect.deleteProperty(Document.prototype, "wasDiscarded"));
}

async function endUnheardInSafari(page: Page): Promise<void> {
  await endUnheard(page);
  await actAsSafari(page);
}

/** What the former interface tells of how a page was opened. */
function giveOldAnswer(page: Page, answer: number) {
  return page.addInitScript((type) => {
    Object.defineProperty(PerformanceNavigation.prototype, "type", { value: type });
  }, answer);
}

async function openAtSecondTry(page: Page): Promise<void> {
  await page.goto("/manifest.json");
  const failure = { status: 502, body: "Bad Gateway" };
  await page.context().route("/", (route) => route.fulfill(failure), { times: 1 });
  await page.goto("/");
  await page.reload();
}
