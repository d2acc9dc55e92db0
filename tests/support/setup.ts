import { afterEach, vi } from "vitest";

// A test that fails half-way must not leave the next one with a stopped clock, nor with a flush that never comes.
afterEach(() => {
  if (vi.isFakeTimers()) vi.runOnlyPendingTimers();
  vi.useRealTimers();
});
