// The toolkit for a host page whose blocks stack from top to bottom.
import { Msg } from "./core/base/msg";
import { installVerticalRenderer } from "./core/view/renderers/block_render_svg_vertical";
import { englishMessages } from "./msg/messages";

export * as Data from "./blocks_vertical/data_menus";
export { defaultToolbox } from "./blocks_vertical/default_toolbox";
export * as ProcedureUtils from "./blocks_vertical/procedure_utils";
export * as VerticalExtensions from "./blocks_vertical/vertical_extensions";
export * from "./core/toolkit";
export { Generator } from "./generators/generator";
export { Names } from "./generators/names";

Object.assign(Msg, englishMessages);
installVerticalRenderer();
