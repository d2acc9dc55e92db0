import { afterEach, vi } from "vitest";

// A test that fails half-way must not leave the next one with a stopped clock.
afterEach(() => {
  vi.useRealTimers();
});
