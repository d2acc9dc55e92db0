import { expect, test, vi } from "vitest";
import { bleLog } from "../../src/robot/trace";

test.each([
  [new Date(2026, 2, 4, 0, 5, 9, 7), "[00:05:09.007] TX hola"],
  [new Date(2026, 2, 4, 15, 30, 0, 120), "[15:30:00.120] TX hola"],
])("traces with the time of day, also around midnight", (time, line) => {
  vi.useFakeTimers({ now: time });
  const log = vi.spyOn(console, "log").mockReturnValue();
  bleLog("TX", "hola");
  expect(log).toHaveBeenCalledWith(line);
});
