import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { Menu, MenuItem } from "../../src/core/widgets/menu";

let chosen: string[];
let menu: Menu;

beforeEach(() => {
  chosen = [];
  menu = new Menu();
  menu.onAction = (item) => chosen.push(`menu ${item.value}`);
  for (const value of ["first", "disabled", "last"]) {
    const onAction = () => chosen.push(`item ${value}`);
    menu.addItem(new MenuItem(`<i>${value}</i>`, { value, enabled: value !== "disabled", onAction }));
  }
  // The browser's own menu would swallow the next click.
  menu.element.addEventListener("contextmenu", (event) => event.preventDefault());
  document.body.replaceChildren();
  menu.render(document.body);
});

function itemNamed(name: string): Element {
  return Array.from(menu.element.children).find((item) => item.textContent === `<i>${name}</i>`) as Element;
}

test.each(["left", "right"] as const)("a %s click chooses an item, never a disabled one", async (button) => {
  await userEvent.click(itemNamed("disabled"), { button, force: true });
  expect(chosen).toEqual([]);
  await userEvent.click(itemNamed("last"), { button });
  expect(chosen).toEqual(["item last", "menu last"]);
});

test("the release of a press that began elsewhere chooses nothing", () => {
  for (const type of ["mouseover", "mouseup", "contextmenu"]) {
    itemNamed("first").dispatchEvent(new MouseEvent(type, { button: 2, bubbles: true }));
  }
  expect(chosen).toEqual([]);
});

test("the keyboard steps over disabled items and around the ends", async () => {
  // The pointer still rests where the last test left it, and would highlight what appears there.
  menu.element.style.pointerEvents = "none";
  menu.focus();
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{Enter}{ArrowDown}{Enter}{ArrowUp}{Enter}");
  expect(chosen.filter((call) => call.startsWith("item"))).toEqual(["item last", "item first", "item last"]);
});
