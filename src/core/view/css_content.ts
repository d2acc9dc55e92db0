/*
 * Builds the editor's stylesheet as an array of text lines from one long template. Two kinds of
 * values go into it at different times: what stands in ${...}, namely the constants below and some
 * entries of Colours, is read once when the module loads, while a "$colour_" key has no brace
 * after the dollar sign and so passes through as plain text. A later change to a Colours entry
 * therefore doesn't reach the ${...} places. Splitting at line breaks spreads longer rules over
 * several entries, so the lines only make sense joined in their order. The template begins and
 * ends with a line break, which makes the first and last entries empty.
 */
import { Colours } from "../base/colours";

/**
 * Holds only a value, unlike the cursor and selection constants below, which are whole
 * declarations: each use writes "font-family:" before it and the semicolon after it. The single
 * quotes outside let the double quotes reach the CSS, where they keep the two-word family name
 * together. The browser takes the first family that it has, down to its own sans-serif. Inputs and
 * buttons don't take over the font of the page around them by default, so their rules name it
 * again. The text editor's rule also repeats the 12pt and weight 500 of .tessaryText; change them
 * together, or a text changes its look when it is opened for editing.
 */
const FONT = '"Helvetica Neue", Helvetica, sans-serif';
/**
 * Two declarations of one property, in an order that matters: a browser that knows "grab" lets the
 * second replace the first, and one that doesn't drops the second and keeps the picture. Swapped,
 * the picture would win everywhere. The "auto" after the url is required, because CSS rejects a
 * cursor list that doesn't end in a keyword. The path mark is copied into the template unchanged
 * and is filled in with the rest of the text. Texts inside a draggable block show the same hand
 * because their own rule says "cursor: inherit".
 */
const OPEN_HAND = 'cursor: url("<<<PATH>>>/handopen.cur"), auto; cursor: grab;';
/**
 * The same pair of picture and keyword as for the open hand, for the time when something is held.
 * Its place in the template decides whether it shows: .tessaryDragging and .tessaryDraggable are
 * one class each and so weigh the same, and an element that has both gets the closed hand only
 * because .tessaryDragging comes later. The rule with :active doesn't depend on that order, since
 * a class and a pseudo-class outweigh a single class; the same goes for a draggable block inside
 * the drag surface, whose selector has two classes.
 */
const CLOSED_HAND = 'cursor: url("<<<PATH>>>/handclosed.cur"), auto; cursor: grabbing;';
/**
 * Has one declaration where the hands above have two, as CSS has no keyword for this pointer; if
 * the picture can't be loaded, "auto" leaves the usual one. Its selectors for dragged blocks count
 * two classes, as much as .tessaryDraggable:active and .tessaryBlockDragSurface .tessaryDraggable,
 * so they win only by standing after them. In the same way .tessaryToolboxDelete has to follow
 * .tessaryToolboxGrab. The labels of the category tree need the declaration a second time: they
 * set "cursor: default" themselves, so the one on the toolbox around them wouldn't reach them.
 */
const DELETE_HAND = 'cursor: url("<<<PATH>>>/handdelete.cur"), auto;';
/**
 * Keeps a drag or a double click from marking words as selected text. The prefixed form is for
 * Safari, and the standard one stands last so that it decides where both are known. Both
 * declarations bring their semicolons, so the constant can stand on a line of its own between
 * others, as in .tessaryDropDownDiv, or fill a rule alone, as in .tessaryNonSelectable.
 * Descendants left at the default value follow a parent that has "none", which is why one use on a
 * container such as the category menu is enough for the labels in it.
 */
const NO_SELECTION = "-webkit-user-select: none; user-select: none;";
/**
 * Shared by two rules that can't be merged into one: a browser drops a whole rule when its
 * selector list holds a pseudo-element that it doesn't know, so a joint list for WebKit and
 * Firefox could leave the handle unstyled. Equal width and height make the 100% radius a circle.
 * The shadow has no offset or blur, only a spread of 4px, so it draws a ring: 26 + 2 * 4 = 34px
 * across, without taking room in the layout. At either end of the slider the ring reaches 4px
 * beyond it, which the 8px side margins of .tessarySlider leave space for; a wider ring needs
 * wider margins.
 */
const SLIDER_THUMB =
  "width: 26px; height: 26px; border-radius: 100%; background: white; box-shadow: 0 0 0 4px rgba(0,0,0,0.15);";

/**
 * The look of the editor, line by line. "<<<PATH>>>" stands for the media folder and "$colour_" with a key for a colour of the
 * palette; both are filled in when an editor is injected. Where rules compete, the later one wins.
 */
export const CONTENT = `
/* The drawing and its backgrounds */
.injectionDiv { height: 100%; position: relative; overflow: hidden; touch-action: none; }
.tessarySvg {
  background-color: $colour_workspace;
  outline: none;
  overflow: hidden;
  position: absolute;
  display: block;
}
.tessarySvg text, .tessaryBlockDragSurface text, .tessaryFlyout text, .tessaryToolboxDiv text {
  ${NO_SELECTION}
  cursor: inherit;
}
.tessaryMainBackground { fill: #f8fafc; stroke: none; stroke-width: 0; }
.tessaryMutatorBackground { fill: #fff; stroke: #ddd; stroke-width: 1; }
.tessaryRelativeWrapper { position: relative; width: 100%; height: 100%; }
.tessaryNonSelectable { ${NO_SELECTION} }

/* Surfaces that carry what is dragged */
.tessaryWsDragSurface { display: none; position: absolute; top: 0; left: 0; }
/* Both classes, to outrank a host page's general rules for drawings. */
.tessaryWsDragSurface.tessaryOverflowVisible { overflow: visible; }
.tessaryBlockDragSurface {
  display: none;
  position: absolute;
  top: 0;
  left: 0;
  right: 0;
  bottom: 0;
  overflow: visible !important;
  z-index: 50; /* Above the toolbox. */
}

/* Blocks */
.tessaryPath { stroke-width: 1px; }
.tessaryHighlighted > .tessaryPath { stroke-width: 4px; }
.tessarySelected > .tessaryPathLight { display: none; }
.tessaryHighlightedConnectionPath { fill: none; stroke: #fc3; stroke-width: 4px; }
.tessaryDraggable { ${OPEN_HAND} }
.tessaryDraggable:active, .tessaryBlockDragSurface .tessaryDraggable { ${CLOSED_HAND} }
.tessaryDragging { ${CLOSED_HAND} }
.tessaryDragging.tessaryDraggingDelete, .tessaryDraggingDelete .tessaryDragging { ${DELETE_HAND} }
.tessaryDragging.tessaryDraggingMouseThrough { pointer-events: none; }
.tessaryDragging > .tessaryPath, .tessaryDragging > .tessaryPathLight { fill-opacity: 1; stroke-opacity: 1; }
.tessaryDisabled > .tessaryPath { fill-opacity: 0.5; stroke-opacity: 0.5; }
.tessaryInsertionMarker > .tessaryPath { stroke: none; }
.tessaryToolboxGrab { ${CLOSED_HAND} }
.tessaryToolboxDelete { ${DELETE_HAND} }

/* Field texts */
.tessaryText { fill: $colour_text; font-family: ${FONT}; font-size: 12pt; font-weight: 500; }
.tessaryTextTruncated { font-size: 11pt; }
.tessaryNonEditableText > text { pointer-events: none; }
.tessaryNonEditableText > text, .tessaryEditableText > text { fill: $colour_textFieldText; }
.tessaryEditableText > .tessaryEditableLabel { fill: #fff; }
.tessaryDropdownText { fill: $colour_text !important; }
.tessaryBubbleText { fill: $colour_textFieldText; }
.tessaryFieldDropdown:not(.tessaryHidden) { display: block; }
.tessaryHidden { display: none; }

/* Text editors, in the widget container */
.tessaryWidgetDiv { display: none; position: absolute; z-index: 99999; }
.tessaryWidgetDiv.fieldTextInput {
  overflow: hidden;
  border: 1px solid;
  box-sizing: border-box;
  transform-origin: 0 0;
}
.tessaryWidgetDiv.fieldTextInput.removableTextInput { overflow: visible; }
.tessaryHtmlInput {
  border: none;
  outline: none;
  margin: 0;
  width: 100%;
  height: 100%;
  box-sizing: border-box;
  text-align: center;
  color: $colour_textFieldText;
  font-family: ${FONT};
  font-size: 12pt;
  font-weight: 500;
}
.tessaryInvalidInput { background: #faa; }
.tessaryTextDropDownArrow { position: absolute; }
.tessaryTextRemoveIcon {
  position: absolute;
  width: 24px;
  height: 24px;
  top: -40px;
  left: calc(50% - 12px);
  cursor: pointer;
}

/* The drop-down container and what opens in it */
.tessaryDropDownDiv {
  position: fixed;
  left: 0;
  top: 0;
  z-index: 1000;
  display: none;
  border: 1px solid;
  border-radius: 4px;
  box-shadow: 0 0 8px 1px ${Colours.dropDownShadow};
  padding: 4px;
  min-height: 15px;
  ${NO_SELECTION}
}
.tessaryDropDownContent { max-height: 300px; overflow: auto; }
.tessaryDropDownArrow {
  position: absolute;
  left: 0;
  top: 0;
  width: 16px;
  height: 16px;
  z-index: -1;
  background-color: inherit;
  border-color: inherit;
}
.arrowTop {
  border-top: 1px solid;
  border-left: 1px solid;
  border-top-left-radius: 4px;
  border-color: inherit;
}
.arrowBottom {
  border-bottom: 1px solid;
  border-right: 1px solid;
  border-bottom-right-radius: 4px;
  border-color: inherit;
}
.tessaryDropDownButton {
  display: inline-block;
  float: left;
  padding: 0;
  margin: 4px;
  border: 1px solid;
  border-radius: 4px;
  outline: none;
  cursor: pointer;
  transition: box-shadow 0.1s;
}
.tessaryDropDownButton img { display: block; width: 88%; height: 88%; margin: 6% auto; }
.tessaryDropDownButtonHover { box-shadow: 0 0 0 4px ${Colours.fieldShadow}; }
.tessaryDropDownButton:active { box-shadow: 0 0 0 6px ${Colours.fieldShadow}; }
.tessaryDropDownPlaceholder { display: inline-block; float: left; padding: 0; margin: 4px; }
.tessaryNumPadButton {
  display: inline-block;
  float: left;
  width: 48px;
  height: 48px;
  padding: 0;
  margin: 4px;
  border: 1px solid $colour_numPadBorder;
  border-radius: 4px;
  outline: none;
  background: $colour_numPadBackground;
  color: $colour_numPadText;
  cursor: pointer;
  font-family: ${FONT};
  font-size: 12pt;
  font-weight: 600;
  -webkit-tap-highlight-color: transparent;
}
.tessaryNumPadButton img { width: 80%; height: 80%; margin-top: 10%; }
.tessaryNumPadButton:active { background: $colour_numPadActiveBackground; }
.tessaryDropDownNumPad { background-color: $colour_numPadBackground; }
.valueReportBox {
  min-width: 50px;
  max-width: 300px;
  max-height: 200px;
  overflow: auto;
  word-wrap: break-word;
  text-align: center;
  font-family: ${FONT};
  font-size: 0.8em;
}

/* Menus: context menus in the widget container, menus of fields in the drop-down container */
.tessaryMenu {
  cursor: default;
  font-family: ${FONT};
  font-size: 13px;
  font-weight: normal;
  outline: none;
  z-index: 20000;
}
.tessaryWidgetDiv .tessaryMenu {
  background: #fff;
  border: 1px solid;
  border-color: #ccc #666 #666 #ccc;
  margin: 0;
  padding: 4px 0;
  position: absolute;
  overflow-x: hidden;
  overflow-y: auto;
}
.tessaryContextMenu { border-radius: 4px; max-height: 100%; }
.tessaryDropdownMenu { padding: 0 !important; }
.tessaryMenuItem {
  position: relative;
  color: #000;
  font-family: ${FONT};
  font-size: 13px;
  list-style: none;
  margin: 0;
  padding-block: 4px;
  padding-inline: 12px 20px;
  white-space: nowrap;
}
/* Room for the check mark. */
.tessaryMenuItem[role="menuitemcheckbox"] { padding-inline-start: 28px; }
.tessaryDropDownDiv .tessaryMenuItem { color: $colour_text; font-weight: bold; min-height: 24px; }
.tessaryWidgetDiv .tessaryMenuItemHighlight, .tessaryWidgetDiv .tessaryMenuItem:hover {
  background-color: #d6e9f8;
  border: 1px dotted #d6e9f8;
  border-width: 1px 0;
  padding-top: 3px;
  padding-bottom: 3px;
}
.tessaryDropDownDiv .tessaryMenuItemHighlight, .tessaryDropDownDiv .tessaryMenuItem:hover {
  background-color: $colour_menuHover;
}
.tessaryMenuItemDisabled { color: #ccc !important; }
.tessaryMenuItemCheckbox {
  position: absolute;
  left: 6px;
  top: 50%;
  width: 16px;
  height: 16px;
  margin-top: -8px;
  background-repeat: no-repeat;
}
.tessaryMenuItemDisabled .tessaryMenuItemCheckbox { opacity: 0.3; }
.tessaryMenuItemSelected .tessaryMenuItemCheckbox {
  background: url("<<<PATH>>>/sprites.png") no-repeat -48px -16px !important;
  position: static;
  float: left;
  margin: 0 0 0 -24px;
}
.tessaryMenuItemSelected.tessaryMenuItemRtl .tessaryMenuItemCheckbox { float: right; margin: 0 -24px 0 0; }

/* The tooltip */
.tessaryTooltipDiv {
  background-color: #ffffc7;
  border: 1px solid #ddc;
  box-shadow: 4px 4px 20px 1px rgba(0,0,0,.15);
  color: #000;
  display: none;
  font-family: ${FONT};
  font-size: 9pt;
  opacity: 0.9;
  padding: 2px;
  position: absolute;
  z-index: 100000;
}

/* Scrollbars and zoom buttons */
.tessaryScrollbarHorizontal, .tessaryScrollbarVertical { position: absolute; outline: none; }
.tessaryMainWorkspaceScrollbar { z-index: 20; }
.tessaryFlyoutScrollbar { z-index: 30; }
.tessaryScrollbarBackground { opacity: 0; }
.tessaryScrollbarHandle { fill: $colour_scrollbar; }
.tessaryScrollbarBackground:hover + .tessaryScrollbarHandle, .tessaryScrollbarHandle:hover {
  fill: $colour_scrollbarHover;
}
.tessaryFlyout .tessaryScrollbarHandle { fill: #bbb; }
.tessaryFlyout .tessaryScrollbarBackground:hover + .tessaryScrollbarHandle,
.tessaryFlyout .tessaryScrollbarHandle:hover {
  fill: #aaa;
}
.tessaryZoom > image { opacity: 1; }

/* Palettes */
.tessaryFlyout { position: absolute; z-index: 20; }
.tessaryFlyoutBackground { fill: $colour_flyout; fill-opacity: 0.8; }
.tessaryFlyoutButton { fill: none; pointer-events: all; }
.tessaryFlyoutButton:hover { fill: white; cursor: pointer; }
.tessaryFlyoutButtonBackground { stroke: #c6c6c6; }
.tessaryFlyoutButtonShadow { fill: transparent; }
.tessaryFlyoutButton .tessaryText { fill: $colour_textFieldText; }
.tessaryFlyoutLabel { cursor: default; }
.tessaryFlyoutLabelBackground { opacity: 0; }
.tessaryFlyoutLabelText { font-family: ${FONT}; font-size: 14pt; font-weight: bold; fill: #575E75; }
.tessaryTouchTargetBackground { fill: transparent; cursor: pointer; }
.tessaryFlyoutCheckbox { fill: white; stroke: #c8c8c8; }
.checked > .tessaryFlyoutCheckbox { fill: ${Colours.motion.primary}; stroke: ${Colours.motion.tertiary}; }
.tessaryFlyoutCheckboxPath {
  fill: transparent;
  stroke: white;
  stroke-width: 3;
  stroke-linecap: round;
  stroke-linejoin: round;
}

/* The toolbox and its categories */
.tessaryToolboxDiv {
  background-color: $colour_toolbox;
  color: $colour_toolboxText;
  font-family: ${FONT};
  position: absolute;
  z-index: 40; /* Below what is dragged. */
  overflow-x: visible;
  overflow-y: auto;
  -webkit-tap-highlight-color: transparent;
}
.zorbicCategoryMenu {
  width: 60px;
  background: $colour_toolbox;
  color: $colour_toolboxText;
  font-size: 0.7rem;
  ${NO_SELECTION}
}
.zorbicCategoryMenuHorizontal {
  width: 100%;
  height: 90px;
  box-sizing: border-box;
  background: #ffffff;
  border-bottom: 1px solid #e2e8f0;
  color: $colour_toolboxText;
  font-size: 0.7em;
  display: flex;
  align-items: center;
  gap: 12px;
  padding: 10px 16px;
  overflow-x: auto;
  ${NO_SELECTION}
}
.zorbicCategoryMenuHorizontal .zorbicCategoryMenuRow {
  float: none;
  margin: 0;
  display: flex;
  flex-direction: column;
  align-items: center;
  gap: 6px;
}
.zorbicCategoryMenuItem {
  padding: 0;
  cursor: grab;
  text-align: center;
  display: flex;
  flex-direction: column;
  align-items: center;
  gap: 4px;
  transition: all 0.2s ease;
}
.zorbicCategoryMenuHorizontal .zorbicCategoryMenuItem { margin: 0 5px; }
.zorbicCategoryMenuItem:hover { color: $colour_toolboxHover !important; transform: translateY(-4px); }
.zorbicCategoryMenuItem:active { cursor: grabbing; transform: scale(0.95); }
.zorbicCategoryMenuItem.categorySelected { background: transparent; }
.zorbicCategoryItemBubble {
  width: 56px;
  height: 52px;
  border: none;
  margin: 0;
  border-radius: 10px;
  box-shadow: 0 4px 6px -1px rgba(0,0,0,0.1), 0 2px 4px -2px rgba(0,0,0,0.1);
  position: relative;
  display: flex;
  align-items: center;
  justify-content: center;
  background: linear-gradient(to bottom, var(--bubbleColor), var(--bubbleColorDark));
}
.zorbicCategoryMenuItem:hover .zorbicCategoryItemBubble {
  box-shadow: 0 10px 15px -3px rgba(0,0,0,0.1), 0 4px 6px -4px rgba(0,0,0,0.1);
}
.zorbicCategoryItemBubble::before, .zorbicCategoryItemBubble::after {
  content: "";
  position: absolute;
  left: 50%;
  transform: translateX(-50%);
  width: 16px;
  height: 6px;
  border-radius: 3px;
  background: inherit;
}
.zorbicCategoryItemBubble::before { top: 4px; filter: brightness(0.9); }
.zorbicCategoryItemBubble::after { bottom: -6px; }
.zorbicCategoryItemIcon {
  width: auto;
  height: auto;
  margin: 0;
  background-size: 100%;
  font-size: 20px;
  color: white;
  filter: drop-shadow(0 1px 2px rgba(0,0,0,0.2));
}
.zorbicCategoryMenuItemLabel { font-size: 10px; font-weight: 600; color: #64748b; white-space: nowrap; }
.zorbicCategoryMenuItem:hover .zorbicCategoryMenuItemLabel { color: inherit; }
.zorbicCategoryGroupLabel {
  font-size: 10px;
  font-weight: 700;
  color: #94a3b8;
  text-transform: uppercase;
  letter-spacing: 0.5px;
  margin-bottom: 6px;
}
.zorbicCategorySeparator { width: 1px; height: 60px; background: #e2e8f0; margin: 0 8px; flex-shrink: 0; }

/* The category tree of host pages that bring one */
.tessaryTreeRoot { padding: 4px 0; }
.tessaryTreeRoot:focus { outline: none; }
.tessaryTreeRow { height: 22px; line-height: 22px; margin-bottom: 3px; padding-right: 8px; white-space: nowrap; }
.tessaryHorizontalTree { float: left; margin: 1px 5px 8px 0; }
.tessaryHorizontalTreeRtl { float: right; margin: 1px 0 8px 5px; }
.tessaryToolboxDiv[dir="RTL"] .tessaryTreeRow { margin-left: 8px; }
.tessaryTreeRow:not(.tessaryTreeSelected):hover { background-color: #e4e4e4; }
.tessaryTreeSeparator { border-bottom: solid #e5e5e5 1px; height: 0; margin: 5px 0; }
.tessaryTreeSeparatorHorizontal { border-right: solid #e5e5e5 1px; width: 0; padding: 5px 0; margin: 0 5px; }
.tessaryTreeIcon {
  background-image: url("<<<PATH>>>/sprites.png");
  height: 16px;
  width: 16px;
  vertical-align: middle;
}
.tessaryTreeIconClosedLtr { background-position: -32px -1px; }
.tessaryTreeIconClosedRtl { background-position: 0 -1px; }
.tessaryTreeIconOpen { background-position: -16px -1px; }
.tessaryTreeSelected > .tessaryTreeIconClosedLtr { background-position: -32px -17px; }
.tessaryTreeSelected > .tessaryTreeIconClosedRtl { background-position: 0 -17px; }
.tessaryTreeSelected > .tessaryTreeIconOpen { background-position: -16px -17px; }
.tessaryTreeIconNone, .tessaryTreeSelected > .tessaryTreeIconNone { background-position: -48px -1px; }
.tessaryTreeLabel {
  cursor: default;
  font-family: ${FONT};
  font-size: 16px;
  padding: 0 3px;
  vertical-align: middle;
}
.tessaryToolboxDelete .tessaryTreeLabel { ${DELETE_HAND} }
.tessaryTreeSelected .tessaryTreeLabel { color: #fff; }

/* Icons on blocks, and bubbles */
.tessaryIconGroup { cursor: default; }
.tessaryIconGroup:not(:hover), .tessaryIconGroupReadonly { opacity: 0.6; }
.tessaryIconShape { fill: #00f; stroke: #fff; stroke-width: 1px; }
.tessaryIconSymbol { fill: #fff; }
.tessaryResizeSE { cursor: se-resize; fill: #aaa; }
.tessaryResizeSW { cursor: sw-resize; fill: #aaa; }
.tessaryResizeLine { stroke: #888; stroke-width: 1; }
.tessaryMinimalBody { margin: 0; padding: 0; }
.tessaryCommentTextarea {
  background-color: #fef49c;
  border: 0;
  outline: 0;
  margin: 0;
  padding: 3px;
  resize: none;
  display: block;
  overflow: auto;
}

/* Comments */
.zorbicCommentForeignObject { position: relative; }
.zorbicCommentBody.tessaryMinimalBody { background-color: #fef49c; border-radius: 4px; }
.zorbicCommentRect { fill: #fef49c; }
.zorbicCommentTarget { fill: transparent; }
.zorbicCommentTargetFocused { fill: none; }
.zorbicWorkspaceCommentBorder { stroke: #bcA903; stroke-width: 1px; }
.zorbicCommentTopBar { fill: #000; fill-opacity: 0.1; }
.zorbicCommentText { font-family: ${FONT}; font-size: 12pt; font-weight: 400; }
.zorbicCommentTextarea {
  background-color: #fef49c;
  border: 0;
  outline: 0;
  padding: 0;
  resize: none;
  overflow: auto;
}
.zorbicCommentTextarea::placeholder { color: rgba(0,0,0,0.5); font-style: italic; }
.zorbicCommentResizeSE { cursor: se-resize; fill: transparent; }
.zorbicCommentResizeSW { cursor: sw-resize; fill: transparent; }

/* Comments as host pages may draw them */
.tessaryCommentForeignObject { position: relative; z-index: 0; }
.tessaryCommentRect { fill: #E7DE8E; stroke: #bcA903; stroke-width: 1px; }
.tessaryFocused > .tessaryCommentRect { fill: #B9B272; stroke: #B9B272; }
.tessaryCommentTarget { fill: transparent; stroke: #bcA903; }
.tessarySelected > .tessaryCommentTarget { stroke: #fc3; stroke-width: 3px; }
.tessaryCommentTargetFocused { fill: none; }
.tessaryCommentHandleTarget { fill: none; }
.tessaryCommentHandleTargetFocused { fill: transparent; }
.tessaryCommentDeleteIcon { cursor: pointer; fill: #000; display: none; }
.tessarySelected > .tessaryCommentDeleteIcon { display: block; }
.tessaryDeleteIconShape { fill: #000; stroke: #000; stroke-width: 1px; }
.tessaryDeleteIconShape.tessaryDeleteIconHighlighted { stroke: #fc3; }

/* Pickers of fields */
.tessaryDropDownContent > svg { display: block; }
.tessaryColourPicker {
  display: grid;
  gap: 4px;
  box-sizing: border-box;
  max-height: 100vh;
  overflow-y: auto;
  padding: 8px;
  background: #fff;
  border-radius: 8px;
  box-shadow: 0 2px 12px ${Colours.dropDownShadow};
}
.tessaryColourCell {
  width: 40px;
  height: 40px;
  border: 1px solid rgba(0,0,0,0.15);
  border-radius: 4px;
  padding: 0;
  cursor: pointer;
}
.tessaryColourCell[aria-pressed="true"] { box-shadow: 0 0 0 3px $colour_textFieldText; }
.tessaryAngleCircle { stroke: ${Colours.motion.tertiary}; stroke-width: 1; fill: ${Colours.motion.secondary}; }
.tessaryAngleCenterPoint { stroke: #fff; stroke-width: 1; fill: #fff; }
.tessaryAngleDragHandle { stroke: #fff; stroke-width: 5; stroke-opacity: 0.25; fill: #fff; cursor: pointer; }
.tessaryAngleDragArrow { pointer-events: none; }
.tessaryAngleMarks { stroke: #fff; stroke-width: 1; stroke-opacity: 0.5; }
.tessaryAngleGauge { fill: #fff; fill-opacity: 0.20; }
.tessaryAngleLine { stroke: #fff; stroke-width: 1; stroke-linecap: round; pointer-events: none; }
.tessaryDropDownDiv .tessarySlider {
  appearance: none;
  display: block;
  width: 150px;
  height: 22px;
  margin: 8px 8px 20px;
  position: relative;
  outline: none;
  border-radius: 11px;
}
.tessarySlider::-webkit-slider-runnable-track { height: 22px; }
.tessarySlider::-webkit-slider-thumb { appearance: none; margin-top: -1px; ${SLIDER_THUMB} }
.tessarySlider::-moz-range-thumb { border: none; ${SLIDER_THUMB} }
.zorbicEyedropper {
  background: none;
  outline: none;
  border: none;
  border-top: 1px solid #ddd;
  width: 100%;
  text-align: center;
  padding-top: 5px;
  cursor: pointer;
}
.zorbicColourPickerLabel { font-family: ${FONT}; font-size: 0.65rem; color: $colour_toolboxText; margin: 8px; }
.zorbicColourPickerLabelText { font-weight: bold; }
.zorbicColourPickerReadout { margin-left: 10px; }
.zorbicNotePickerKeyLabel {
  font-family: ${FONT};
  font-size: 0.75rem;
  fill: $colour_textFieldText;
  pointer-events: none;
}
.zorbicMatrixButtonDiv { width: 50%; text-align: center; float: left; }
`.split("\n");
