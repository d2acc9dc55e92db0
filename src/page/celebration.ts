import { createHtmlElement } from "../core/base/utils";
import { need } from "./elements";

const POPUP_MS = 4000;
const XP = 100;
const SPARKLES = 10;
const SPARKLE_STEP_MS = 50;
const SPARKLE_MS = 600;
const SPARKLE_COLOURS = ["#FCD363", "#FF6D00", "#22c55e", "#007AFF"];

export function showAchievement(): void {
  const popup = need("#achievementPopup");
  popup.classList.add("show");
  setTimeout(() => popup.classList.remove("show"), POPUP_MS);
  // Only some host pages count experience.
  const counter = document.querySelector(".xp-value");
  if (!counter) return;
  const experience = Number.parseInt((counter.textContent ?? "").replace(",", ""), 10) || 0;
  counter.textContent = (experience + XP).toLocaleString();
}

export function createSparkles(element: Element): void {
  const { left, top, width, height } = element.getBoundingClientRect();
  for (let index = 0; index < SPARKLES; index++) {
    setTimeout(() => {
      const sparkle = createHtmlElement("div", "sparkle");
      sparkle.style.left = `${left + Math.random() * width}px`;
      sparkle.style.top = `${top + Math.random() * height}px`;
      sparkle.style.background = SPARKLE_COLOURS[Math.floor(Math.random() * SPARKLE_COLOURS.length)];
      document.body.append(sparkle);
      setTimeout(() => sparkle.remove(), SPARKLE_MS);
    }, index * SPARKLE_STEP_MS);
  }
}
