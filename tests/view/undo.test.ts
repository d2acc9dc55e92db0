import "../../src/core/bubbles/workspace_comment_svg";
import "../../src/core/bubbles/zorbic_block_comment";
import { afterEach, beforeEach, it, vi } from "vitest";
import { defineTestBlocks } from "../model/program";
import { openWorkspace } from "../support/picture_blocks";
import { expectUndoToGiveBackEverything } from "../support/random_edits";

const SEEDS = Array.from({ length: 100 }, (_, index) => index + 1);

beforeEach(() => {
  vi.useFakeTimers();
  defineTestBlocks();
});

afterEach(() => {
  vi.runAllTimers();
});

// On screen, blocks also push each other away.
it.each(SEEDS)("gives back every earlier place on the canvas (seed %i)", (seed) => {
  expectUndoToGiveBackEverything(openWorkspace(), seed);
});
