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

// Three pictures to a row.
FieldIconMenu.DROPDOWN_WIDTH = 210;
