import { test as base, type CDPSession, type Locator, type Page } from "@playwright/test";
import { serve } from "../../scripts/serve.mjs";
import type { Point } from "./gestures";

/**
 * One mouse or finger on the whole page, moved through the browser itself. It speaks as `Hand` does.
 *
 *     await finger.press(page.locator(".block"));
 *     await finger.move(40, 0);
 *     await finger.release();
 */
export interface PageHand {
  /** Presses the middle of an element, or a point of the window. */
  press(place: Locator | Point): Promise<void>;
  /** Moves by so many pixels, in several steps. */
  move(dx: number, dy: number, steps?: number): Promise<void>;
  moveTo(place: Locator | Point, steps?: number): Promise<void>;
  release(): Promise<void>;
  tap(place: Locator | Point): Promise<void>;
  /** Presses, rests for so many milliseconds of the page's clock, and releases. */
  hold(place: Locator | Point, milliseconds: number): Promise<void>;
}

abstract class Pointer implements PageHand {
  protected point: Point = { x: 0, y: 0 };

  constructor(protected readonly page: Page) {}

  abstract release(): Promise<void>;
  protected abstract press_(): Promise<void>;
  protected abstract move_(): Promise<void>;

  async press(place: Locator | Point): Promise<void> {
    this.point = await pointOf(place);
    await this.press_();
  }

  async move(dx: number, dy: number, steps = 10): Promise<void> {
    const { x, y } = this.point;
    for (let step = 1; step <= steps; step++) {
      this.point = { x: x + (dx * step) / steps, y: y + (dy * step) / steps };
      await this.move_();
    }
  }

  async moveTo(place: Locator | Point, steps?: number): Promise<void> {
    const { x, y } = await pointOf(place);
    await this.move(x - this.point.x, y - this.point.y, steps);
  }

  async tap(place: Locator | Point): Promise<void> {
    await this.press(place);
    await this.release();
  }

  async hold(place: Locator | Point, milliseconds: number): Promise<void> {
    await this.press(place);
    await this.page.clock.runFor(milliseconds);
    await this.release();
  }
}

class Mouse extends Pointer {
  async release(): Promise<void> {
    await this.page.mouse.up();
  }

  protected async press_(): Promise<void> {
    await this.move_();
    await this.page.mouse.down();
  }

  protected async move_(): Promise<void> {
    await this.page.mouse.move(this.point.x, this.point.y);
  }
}

class Finger extends Pointer {
  constructor(
    page: Page,
    private readonly session_: CDPSession,
    private readonly id_: number,
  ) {
    super(page);
  }

  async release(): Promise<void> {
    await this.send_("touchEnd");
  }

  protected async press_(): Promise<void> {
    await this.send_("touchStart");
  }

  protected async move_(): Promise<void> {
    await this.send_("touchMove");
  }

  /** Names this finger only: the browser keeps the others where they are. */
  private async send_(type: "touchStart" | "touchMove" | "touchEnd"): Promise<void> {
    const touchPoints = [{ id: this.id_, ...this.point }];
    await this.session_.send("Input.dispatchTouchEvent", { type, touchPoints });
  }
}

async function pointOf(place: Locator | Point): Promise<Point> {
  if ("x" in place) return place;
  const box = await place.boundingBox();
  if (!box) throw new Error(`${place} is not on the page`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

interface Hands {
  mouse: PageHand;
  finger: PageHand;
  secondFinger: PageHand;
  devtools: CDPSession;
}

/** A test of the built page; `page.goto("/")` opens it. */
export const test = base.extend<Hands, { address: string }>({
  address: [
    // biome-ignore lint/correctness/noEmptyPattern: the runner reads from the pattern what a fixture needs
    async ({}, use) => {
      const server = await serve("dist", 0);
      await use(server.address);
      server.close();
    },
    { scope: "worker" },
  ],
  baseURL: ({ address }, use) => use(address),
  devtools: async ({ page }, use) => use(await page.context().newCDPSession(page)),
  mouse: ({ page }, use) => use(new Mouse(page)),
  finger: ({ page, devtools }, use) => use(new Finger(page, devtools, 1)),
  secondFinger: ({ page, devtools }, use) => use(new Finger(page, devtools, 2)),
});
export { expect } from "@playwright/test";
