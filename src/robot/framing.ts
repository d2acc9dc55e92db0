import { clamp } from "../core/base/utils";

/** Bytes as the platform takes them. */
export type Bytes = Uint8Array<ArrayBuffer>;

/** Takes one line of text from the robot. */
export type LineHandler = (line: string) => void;

/** Holds the text that the robot has begun to send and not yet ended with a line feed. */
interface LineBuffer {
  _evtBuffer: string;
}

const SMALLEST_CHUNK = 20;
const LARGEST_CHUNK = 240;

const encoder = new TextEncoder();
const decoder = new TextDecoder();

/** A command as it travels: its UTF-8 bytes and one line feed. */
export function encodeLine(text: string): Bytes {
  return encoder.encode(`${text}\n`);
}

/** How many bytes of a long command go into one write. */
export function chunkSize(maxSingleWrite: number): number {
  return clamp(maxSingleWrite, SMALLEST_CHUNK, LARGEST_CHUNK);
}

/** Joins a notification to the text before it, and delivers each line that is now complete and not blank. */
export function assembleLines(
  buffer: LineBuffer,
  notified: AllowSharedBufferSource,
  onLine: LineHandler,
): void {
  buffer._evtBuffer += decoder.decode(notified);
  for (let end = buffer._evtBuffer.indexOf("\n"); end >= 0; end = buffer._evtBuffer.indexOf("\n")) {
    const line = buffer._evtBuffer.slice(0, end).trim();
    // Taken out before it is delivered: a handler that fails must not meet the same line again.
    buffer._evtBuffer = buffer._evtBuffer.slice(end + 1);
    if (line) onLine(line);
  }
}

export function bytesToHex(bytes: Bytes): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

/** Reads hexadecimal text with or without separators; an odd last digit is dropped. */
export function hexToBytes(hex: string | undefined): Bytes {
  const pairs = (hex ?? "").replace(/[^0-9a-f]/gi, "").match(/../g) ?? [];
  return Uint8Array.from(pairs, (pair) => Number.parseInt(pair, 16));
}
