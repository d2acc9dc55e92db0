import { categoryStyle, defineBlock, numberInput, picture, STATEMENT } from "../blocks_common/definitions";
import { message } from "../core/base/msg";

defineBlock("rovanel_start", () => ({
  message0: "%1",
  args0: [picture("icons/flag.svg", message("ROVANEL_START_ALT") || "Al Ejecutar", { size: 60 })],
  ...categoryStyle("event"),
  nextStatement: null,
}));

/**
 * How far it goes counts the turns of the wheels, though the input is named for seconds. A new block brings its number
 * from the palette, `page/index.html`.
 */
function defineMove(direction: string, alt: string): void {
  const altKey = `ROVANEL_${direction.toUpperCase()}_ALT`;
  defineBlock(`rovanel_${direction}`, () => ({
    message0: "%1 %2",
    args0: [picture(`icons/rovanel_${direction}.svg`, message(altKey) || alt), numberInput("SECONDS")],
    ...categoryStyle("motion"),
    ...STATEMENT,
  }));
}

defineMove("forward", "Avanzar (vueltas)");
defineMove("backward", "Retroceder (vueltas)");
defineMove("left", "Girar Izquierda (vueltas)");
defineMove("right", "Girar Derecha (vueltas)");

defineBlock("rovanel_stop", () => ({
  message0: "%1",
  args0: [picture("icons/rovanel_stop.svg", message("ROVANEL_STOP_ALT") || "Detener")],
  ...categoryStyle("motion"),
  ...STATEMENT,
}));
