import { now } from "../../base/clock";
import { SOUND_LIMIT } from "../../base/constants";
import type { WorkspaceSvg } from "./workspace_svg";

const IS_IPAD = /iPad/.test(navigator.userAgent);
const IS_IPHONE = /iPhone/.test(navigator.userAgent);
const IS_ANDROID = /Android/.test(navigator.userAgent);

/** The interface sounds of a workspace; one that it didn't load is played by its parent workspace. */
export class WorkspaceAudio {
  private readonly SOUNDS_ = new Map<string, HTMLAudioElement>();
  private lastSound_ = Number.NEGATIVE_INFINITY;

  constructor(private parentWorkspace_?: WorkspaceSvg | null) {}

  /** Takes the first of the files that the browser can play. */
  load(fileNames: string[], name: string): void {
    const test = new Audio();
    const playable = fileNames.find((fileName) => {
      const extension = /\.(\w+)$/.exec(fileName)?.[1];
      return extension && test.canPlayType(`audio/${extension}`);
    });
    if (playable) this.SOUNDS_.set(name, new Audio(playable));
  }

  /** Starts every sound for a moment, almost unheard, so that it is there at once when it is needed. */
  preload(): void {
    for (const sound of this.SOUNDS_.values()) {
      sound.volume = 0.01;
      sound.play().then(
        () => sound.pause(),
        () => {}, // Refused without a press on the page; the sound stays loaded.
      );
      // These play one sound at a time: the others load when they are first needed.
      if (IS_IPAD || IS_IPHONE) break;
    }
  }

  /** Drops a sound that follows another too closely. */
  play(name: string, volume = 1): void {
    const sound = this.SOUNDS_.get(name);
    if (!sound) {
      this.parentWorkspace_?.getAudioManager().play(name, volume);
      return;
    }
    const time = now();
    if (time - this.lastSound_ < SOUND_LIMIT) return;
    this.lastSound_ = time;
    // A copy may start while the sound still plays, but copying is slow on these.
    const player = IS_IPAD || IS_ANDROID ? sound : (sound.cloneNode() as HTMLAudioElement);
    player.volume = volume;
    player.play().catch(() => {}); // A sound that may not play is no failure.
  }

  dispose(): void {
    this.parentWorkspace_ = null;
    this.SOUNDS_.clear();
  }
}
