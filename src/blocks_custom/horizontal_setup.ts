import { Colours } from "../core/base/colours";
import { Msg } from "../core/base/msg";
import { FieldIconMenu } from "../core/fields/field_iconmenu";

Object.assign(Msg, {
  ROVANEL_START_ALT: "Al Ejecutar",
  ROVANEL_FORWARD_ALT: "Avanzar",
  ROVANEL_BACKWARD_ALT: "Retroceder",
  ROVANEL_LEFT_ALT: "Girar Izquierda",
  ROVANEL_RIGHT_ALT: "Girar Derecha",
  ROVANEL_STOP_ALT: "Detener",
  ROVANEL_SPEED_ALT: "Velocidad",
});

function category(primary: string, secondary: string, tertiary: string) {
  return { primary, secondary, tertiary, quaternary: tertiary };
}

/** For a palette in which a host page left a colour empty. */
const fallbackColours = {
  motion: category("#4C97FF", "#4280D7", "#3373CC"),
  looks: category("#9966FF", "#855CD6", "#774DCB"),
  sounds: category("#CF63CF", "#C94FC9", "#BD42BD"),
  event: category("#FFBF00", "#E6AC00", "#CC9900"),
  control: category("#FFAB19", "#EC9C13", "#CF8B17"),
  sensing: category("#5CB1D6", "#47A8D1", "#2E8EB8"),
  operators: category("#59C059", "#46B946", "#389438"),
  data: category("#FF8C1A", "#FF8000", "#DB6E00"),
  more: category("#FF6680", "#FF4D6A", "#FF3355"),
  pen: category("#0fbd8c", "#0da57a", "#0b8e69"),
  textField: "#FFFFFF",
  fieldShadow: "rgba(255, 255, 255, 0.3)",
  dragShadowOpacity: 0.6,
};

const colours: Record<string, unknown> = Colours;
for (const [key, colour] of Object.entries(fallbackColours)) colours[key] ||= colour;

// Three pictures to a row.
FieldIconMenu.DROPDOWN_WIDTH = 210;
