import { expect, test } from "vitest";
import { assembleLines, bytesToHex, chunkSize, encodeLine, hexToBytes } from "../../src/robot/framing";

test.each([
  [["PO", "NG\r\n"], ["PONG"]],
  [["ERR motor\nPONG\n"], ["ERR motor", "PONG"]],
  [["\n \r\n\t\n"], []],
  [["DONE"], []],
  [
    ["a\nb", "\nc"],
    ["a", "b"],
  ],
])("notifications %j give the lines %j", (notifications, expected) => {
  const buffer = { _evtBuffer: "" };
  const lines: string[] = [];
  for (const text of notifications) {
    assembleLines(buffer, new TextEncoder().encode(text), (line) => lines.push(line));
  }
  expect(lines).toEqual(expected);
});

test("a handler that fails loses its own line only", () => {
  const buffer = { _evtBuffer: "" };
  const failing = () => {
    throw new Error("handler");
  };
  expect(() => assembleLines(buffer, encodeLine("a\nb"), failing)).toThrow("handler");
  const lines: string[] = [];
  assembleLines(buffer, encodeLine("c"), (line) => lines.push(line));
  expect(lines).toEqual(["b", "c"]);
});

test("bytes travel through an app as hexadecimal text", () => {
  expect(bytesToHex(encodeLine("PING|"))).toBe("50494e477c0a");
  expect(bytesToHex(encodeLine("ñ"))).toBe("c3b10a");
  expect([...hexToBytes("50 4E:0a7")]).toEqual([0x50, 0x4e, 0x0a]);
  expect([...hexToBytes(undefined)]).toEqual([]);
});

test.each([
  [5, 20],
  [20, 20],
  [100, 100],
  [244, 240],
  [65535, 240],
])("a backend that writes %i bytes at once gets chunks of %i", (maxSingleWrite, size) => {
  expect(chunkSize(maxSingleWrite)).toBe(size);
});
