// Makes the media files that no text editor can change: the sprite sheet, the cursors and the sounds.
// Run it after a change here: `node scripts/media/make.mjs`. It needs ffmpeg.
import { execFileSync } from "node:child_process";
import { writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import { chromium } from "playwright";
import { findChromium } from "../chromium.mjs";

process.chdir(fileURLToPath(new URL("../../public/devices/rovanel-ubex/zorbic/media", import.meta.url)));

const DARK = "#575e75";

/** Two rows of cells, 16 by 16, and the trash can below them: its lid in 16 rows, its body in the next 44. */
const SPRITES = `
  <g fill="${DARK}"><path id="arrows" d="M11 5v8L5 9zM20 6h8l-4 6zM37 5v8l6-4z"/></g>
  <use href="#arrows" y="16" fill="#fff"/>
  <path stroke="#fff" stroke-width="3" d="m51.5 24.5 3.5 3.5 5.5-7.5"/>
  <path stroke="${DARK}" stroke-width="4" d="M4 45h39M17 43v-6h13v6"/>
  <path stroke="${DARK}" stroke-width="4" fill="${DARK}" d="m8 52 3 37h25l3-37z"/>
  <path stroke="#fff" stroke-width="3.5" d="m16.5 58 1 24m13 0 1-24m-7.5 0v24"/>`;

/** A hand whose four fingers reach up to these heights. @param {number[]} tops */
function hand(...tops) {
  const fingers = tops.map((top, i) => `M${9.5 + 4.5 * i} 18V${top}`).join("");
  const shape = `<path d="${fingers}M9 22l-4-4"/><path d="M9.5 17H23v5q0 5-5 5h-3q-3 0-6-5z"/>`;
  return `<g stroke="#333a4f" stroke-width="7">${shape}</g><g fill="#fff" stroke="#fff" stroke-width="3.5">${shape}</g>`;
}

const CURSORS = {
  handopen: hand(8.5, 6, 6.5, 9),
  handclosed: hand(14.5, 13.5, 13.5, 14.5),
  handdelete: `${hand(14.5, 13.5, 13.5, 14.5)}
    <circle cx="24" cy="24" r="7" fill="#e5383b"/>
    <path stroke="#fff" stroke-width="2.5" d="m21.5 21.5 5 5m0-5-5 5"/>`,
};

/** Each as a wave over the seconds t: a short tap, and a drop that falls and fades. */
const SOUNDS = {
  click: { seconds: 0.06, wave: "sin(2*PI*850*t)*exp(-80*t)" },
  delete: { seconds: 0.2, wave: "sin(2*PI*(560*t-1000*t*t))*exp(-18*t)" },
};

/** A cursor of 32 by 32 that points with its middle. @param {Buffer} picture */
function cursorFile(picture) {
  const header = Buffer.alloc(22);
  header.writeUInt16LE(2, 2); // The kind of file: cursors,
  header.writeUInt16LE(1, 4); // one of them,
  header.set([32, 32], 6);
  header.set([16, 0, 16, 0], 10);
  header.writeUInt32LE(picture.length, 14);
  header.writeUInt32LE(header.length, 18);
  return Buffer.concat([header, picture]);
}

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();

/** @param {string} drawing @param {number} width @param {number} height */
async function png(drawing, width, height) {
  await page.setViewportSize({ width, height });
  await page.setContent(
    `<body style="margin:0"><svg width="${width}" height="${height}" style="display:block"
      fill="none" stroke-linecap="round" stroke-linejoin="round">${drawing}</svg>`,
  );
  return page.screenshot({ omitBackground: true });
}

writeFileSync("sprites.png", await png(SPRITES, 96, 124));
for (const [name, drawing] of Object.entries(CURSORS)) {
  writeFileSync(`${name}.cur`, cursorFile(await png(drawing, 32, 32)));
}
await browser.close();

for (const [name, { seconds, wave }] of Object.entries(SOUNDS)) {
  const source = `aevalsrc=0.4*min(1\\,t*800)*${wave}:s=22050:d=${seconds}`;
  const files = ["wav", "mp3", "ogg"].flatMap((type) => ["-bitexact", "-q:a", "4", `${name}.${type}`]);
  execFileSync("ffmpeg", ["-y", "-loglevel", "error", "-f", "lavfi", "-i", source, ...files]);
}
