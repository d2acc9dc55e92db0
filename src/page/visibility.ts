import { find, icon, onClick } from "./elements";
import { state } from "./state";

/** For host pages that add a toggle: whether others may see the project. */
export function setupVisibilityToggle(): void {
  onClick("visibilityToggle", () => {
    state.isPublic = !state.isPublic;
    const toggle = find("visibilityToggle");
    toggle?.replaceChildren(icon(state.isPublic ? "globe" : "padlock"));
    if (toggle) toggle.title = state.isPublic ? "Publico" : "Privado";
    const hostInput = find<HTMLInputElement>("is_public_val");
    if (hostInput) hostInput.value = state.isPublic ? "1" : "0";
  });
}
