import "../core/fields/field_image";
import { categoryOf, defineBlock, numberInput, picture, STATEMENT } from "../blocks_common/definitions";
import { message } from "../core/base/msg";

defineBlock("rovanel_start", () => ({
  message0: "%1",
  args0: [picture("flag", message("ROVANEL_START_ALT") || "Al Ejecutar", { size: 60 })],
  ...categoryOf("event"),
  nextStatement: null,
}));

/** How far it goes counts the turns of the wheels, though the input is named for seconds. */
function defineMove(direction: string, alt: string): void {
  const altKey = `ROVANEL_${direction.toUpperCase()}_ALT`;
  defineBlock(`rovanel_${direction}`, () => ({
    message0: "%1 %2",
    args0: [picture(`rovanel_${direction}`, message(altKey) || alt), numberInput("SECONDS")],
    ...categoryOf("motion"),
    ...STATEMENT,
  }));
}

defineMove("forward", "Avanzar (vueltas)");
defineMove("backward", "Retroceder (vueltas)");
defineMove("left", "Girar Izquierda (vueltas)");
defineMove("right", "Girar Derecha (vueltas)");

defineBlock("rovanel_stop", () => ({
  message0: "%1",
  args0: [picture("rovanel_stop", message("ROVANEL_STOP_ALT") || "Detener")],
  ...categoryOf("motion"),
  ...STATEMENT,
}));
