import { createSvgElement } from "../../base/utils";
import { type CatFace, EYE_OPACITY } from "./cat_face";

/** Tightly shut, pointing inwards. */
const CLOSED_EYE =
  "M25.5,-8.1 L33.2,-4 Q33.7,-3.6 33.7,-3.2 Q33.6,-2.9 33,-2.8 L25.3,-1.1 Q24.4,-1.1 24.25,-1.9 " +
  "Q24.3,-2.6 25,-2.8 L29.6,-3.8 L24.8,-6.4 Q24.2,-7 24.5,-7.7 Q24.9,-8.3 25.5,-8.1 z";
const MOUTH =
  "M37.7,-3.9 C38,-1.3 39,0 40.7,0 C41.9,0 42.8,-0.6 43.3,-1.3 C43.8,-0.4 44.6,0.1 45.6,0.1 " +
  "C47.4,0.1 48.5,-1.5 48.6,-4 Q48.5,-4.7 47.9,-4.7 Q47.3,-4.6 47.2,-4 C47.1,-2.1 46.5,-1.2 45.6,-1.2 " +
  "C44.6,-1.2 44,-2 43.9,-3 Q43.8,-3.6 43.3,-3.6 Q42.7,-3.6 42.6,-3 C42.4,-1.9 41.7,-1.3 40.8,-1.3 " +
  "C39.8,-1.3 39.2,-2.2 39.1,-4 Q39,-4.6 38.3,-4.6 Q37.6,-4.6 37.7,-3.9 z";
const RIGHT_EAR =
  "M78.9,-24.15 c2.9,1.6 5.2,8 5.03,13.1 c-0.1,2.9 -3.2,3.6 -5.9,2.3 c-3.1,-1.5 -5.6,-4.6 -5.25,-7.3 " +
  "c0.3,-2.4 4,-6.9 6.12,-8.1 z";
const LEFT_EAR =
  "M16.6,-24.15 c-2.9,1.6 -5.2,8 -5.03,13.1 c0.1,2.9 3.2,3.6 5.9,2.3 c3.1,-1.5 5.6,-4.6 5.25,-7.3 " +
  "c-0.3,-2.4 -4,-6.9 -6.12,-8.1 z";
const EAR_COLOUR = "#FFD5E6";

/** Gives a hat its face and the insides of its ears, once. */
export function drawCatFace(cat: CatFace): void {
  const { face } = cat;
  if (face.firstChild) return;
  cat.init();
  face.setAttribute("fill", "#000000");
  const shut = { d: CLOSED_EYE, "fill-opacity": 0 };
  cat.closedEye = createSvgElement("path", shut, face);
  cat.closedEye2 = createSvgElement("path", { ...shut, transform: "translate(87.6 0) scale(-1 1)" }, face);
  const open = { r: 3.4, cy: -3.3, "fill-opacity": EYE_OPACITY };
  cat.eye = createSvgElement("circle", { ...open, cx: 59.2 }, face);
  cat.eye2 = createSvgElement("circle", { ...open, cx: 29.1 }, face);
  createSvgElement("path", { d: MOUTH, "fill-opacity": EYE_OPACITY }, face);
  shapeEar(cat.ear, RIGHT_EAR);
  shapeEar(cat.ear2, LEFT_EAR);
}

function shapeEar(ear: SVGPathElement | null, d: string): void {
  ear?.setAttribute("d", d);
  ear?.setAttribute("fill", EAR_COLOUR);
}
