// The toolkit for a host page whose blocks join from left to right.
import "./blocks_common/colour";
import "./blocks_common/matrix";
import "./blocks_common/note";
import "./blocks_common/text";
import "./blocks_custom/horizontal_setup";
import "./blocks_custom/rovanel_ubex";
import { Msg } from "./core/base/msg";
import { installHorizontalRenderer } from "./core/view/renderers/block_render_svg_horizontal";
import { englishMessages } from "./msg/messages";

export { defaultToolbox, defaultToolboxSimple } from "./blocks_horizontal/default_toolbox";
export * from "./core/toolkit";
export { Generator } from "./generators/generator";
export { Names } from "./generators/names";
export { Rovascript2 } from "./generators/rovascript2";

Object.assign(Msg, englishMessages);
installHorizontalRenderer();
