import { expect, test } from "vitest";
import { darken, hexToHsv, hsvToHex, hueToRgb, isLight } from "../../src/core/base/colour_math";
import { Colours } from "../../src/core/base/colours";

test("darkens towards black", () => {
  expect([darken("#4C97FF", 0.1), darken("#4C97FF", 0.2)]).toEqual(["#4488e6", "#3d79cc"]);
});

test("tells on which block colours a white text is hard to read", () => {
  const { event, control, motion, looks, data } = Colours;
  const light = [event, control, motion, looks, data].map(({ tertiary }) => isLight(tertiary));
  expect(light).toEqual([true, true, false, false, false]);
});

test("turns a hue into a colour and back", () => {
  expect(hueToRgb(0)).toBe("#a65b5b");
  expect(hueToRgb(120)).toBe("#5ba65b");
  for (const hex of ["#4c97ff", "#ffab19", "#cf63cf", "#000000", "#ffffff"]) {
    expect(hsvToHex(...hexToHsv(hex))).toBe(hex);
  }
});

test("merges colour overrides into known keys only", () => {
  const before = structuredClone({ motion: Colours.motion, text: Colours.text });
  Colours.overrideColours({
    motion: { primary: "#111111", other: "#222222" },
    text: "#333333",
    unknown: "#444444",
  });
  expect(Colours.motion).toEqual({ ...before.motion, primary: "#111111" });
  expect(Colours.text).toBe("#333333");
  expect(Colours).not.toHaveProperty("unknown");
  Colours.overrideColours(before);
});
