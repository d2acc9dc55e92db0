import { filesAtHand } from "../core/base/tessary";

/** Those of the page's blocks come along with the script: asked for one by one, they showed after the blocks. */
const PICTURES = import.meta.glob<string>(
  "../../public/devices/rovanel-ubex/zorbic/media/icons/{flag,rovanel_*,control_*}.svg",
  { query: "?inline", import: "default", eager: true },
);

for (const [path, address] of Object.entries(PICTURES)) {
  filesAtHand.set(path.replace(/.*\/media\//, ""), address);
}
