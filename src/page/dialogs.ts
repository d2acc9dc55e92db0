import { create, type IconName, icon } from "./elements";

export interface ConfirmOptions {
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
  const confirm = create(
    "button",
    `dialog-btn ${options.btnClass ?? "primary"}`,
    options.confirmText ?? "Confirmar",
  );
  const cancel = create("button", "dialog-btn", options.cancelText ?? "Cancelar");
  const card = create(
    "div",
    "confirm-card",
    create("div", `confirm-icon ${options.iconClass ?? "warning"}`, icon(options.icon ?? "warning")),
    create("h2", "confirm-title", options.title ?? ""),
    create("p", "confirm-text", options.text ?? ""),
    create("div", "dialog-buttons", cancel, confirm),
  );
  card.setAttribute("role", "alertdialog");
  card.setAttribute("aria-label", options.title ?? "");
  const overlay = create("div", "confirm-overlay", card);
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
