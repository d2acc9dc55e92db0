import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { Workspace } from "../../src/core/model/workspace";
import { isQuiet } from "../support/projects";
import { expectUndoToGiveBackEverything, seeds } from "../support/random_edits";

const SEEDS = seeds(200);

beforeEach(() => {
  vi.useFakeTimers();
});

afterEach(() => {
  vi.runAllTimers();
});

it.each(SEEDS)("gives back every earlier project (seed %i)", (seed) => {
  expectUndoToGiveBackEverything(new Workspace(), seed);
  expect(isQuiet()).toBe(true);
});
