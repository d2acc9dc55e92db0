import { createHtmlElement } from "../core/base/utils";
import { type IconName, icon } from "./elements";

interface ConfirmOptions {
  title?: string;
  text?: string;
  icon?: IconName;
  iconClass?: "warning" | "danger" | "info";
  confirmText?: string;
  cancelText?: string;
  btnClass?: "primary" | "danger";
}

const FADE_MS = 250;

/** Asks the user; true when they confirm, false when they cancel or click beside the card. */
export function showConfirm(options: ConfirmOptions = {}): Promise<boolean> {
  const confirm = createHtmlElement(
    "button",
    `dialog-btn ${options.btnClass ?? "primary"}`,
    options.confirmText ?? "Confirmar",
  );
  const cancel = createHtmlElement("button", "dialog-btn", options.cancelText ?? "Cancelar");
  const card = createHtmlElement(
    "div",
    "confirm-card",
    createHtmlElement(
      "div",
      `confirm-icon ${options.iconClass ?? "warning"}`,
      icon(options.icon ?? "warning"),
    ),
    createHtmlElement("h2", "confirm-title", options.title ?? ""),
    createHtmlElement("p", "confirm-text", options.text ?? ""),
    createHtmlElement("div", "dialog-buttons", cancel, confirm),
  );
  card.setAttribute("role", "alertdialog");
  card.setAttribute("aria-label", options.title ?? "");
  const overlay = createHtmlElement("div", "confirm-overlay", card);
  document.body.append(overlay);
  requestAnimationFrame(() => overlay.classList.add("show"));

  return new Promise((resolve) => {
    const close = (confirmed: boolean) => {
      overlay.classList.remove("show");
      setTimeout(() => {
        overlay.remove();
        resolve(confirmed);
      }, FADE_MS);
    };
    confirm.addEventListener("click", () => close(true));
    cancel.addEventListener("click", () => close(false));
    overlay.addEventListener("click", ({ target }) => {
      if (target === overlay) close(false);
    });
  });
}
