import { createHtmlElement } from "../core/base/utils";
import { type IconName, icon, need } from "./elements";

type ToastKind = "success" | "error" | "warning" | "info";

const ICONS: Record<ToastKind, IconName> = {
  success: "check",
  error: "x",
  warning: "exclamation",
  info: "letter-i",
};
const DEFAULT_MS = 3000;
const FADE_MS = 400;
const CLOSE_FADE_MS = 300;

/** Tells the user something on a card that goes by itself. */
export function showToast(kind: ToastKind, title: string, message = "", duration = 0): void {
  const life = duration || DEFAULT_MS;
  const bar = createHtmlElement("div", "toast-bar");
  const close = createHtmlElement("button", "toast-close", icon("x"));
  close.setAttribute("aria-label", "Cerrar");
  const toast = createHtmlElement("div", `toast ${kind}`);
  toast.append(
    createHtmlElement("div", "toast-icon", icon(ICONS[kind] ?? "letter-i")),
    createHtmlElement("div", "toast-title", title),
  );
  if (message) toast.append(createHtmlElement("div", "toast-message", message));
  toast.append(close, bar);
  const container = need("#toastContainer");
  // Tapped again and again, a button would fill the screen with copies.
  for (const shown of [...container.children]) if (shown.textContent === toast.textContent) shown.remove();
  container.append(toast);

  requestAnimationFrame(() => {
    toast.classList.add("show");
    bar.style.transition = `width ${life}ms linear`;
    // The browser needs a frame of its own with the empty bar to move on from.
    requestAnimationFrame(() => {
      bar.style.width = "100%";
    });
  });
  const leave = (fade: number) => {
    toast.style.setProperty("--height", `${toast.offsetHeight}px`);
    toast.classList.add("removing");
    setTimeout(() => toast.remove(), fade);
  };
  setTimeout(leave, life, FADE_MS);
  close.addEventListener("click", () => leave(CLOSE_FADE_MS));
}
