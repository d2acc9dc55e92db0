import { hasOwn } from "./has_own";

export interface CategoryColours {
  primary: string;
  secondary: string;
  tertiary: string;
  quaternary: string;
}

function category(primary: string, secondary: string, tertiary: string): CategoryColours {
  return { primary, secondary, tertiary, quaternary: tertiary };
}

/** The palette. It changes at run time: read a colour where it is used, never keep it. */
export const Colours = {
  motion: category("#4C97FF", "#4280D7", "#3373CC"),
  looks: category("#9966FF", "#855CD6", "#774DCB"),
  sounds: category("#CF63CF", "#C94FC9", "#BD42BD"),
  control: category("#FFAB19", "#EC9C13", "#CF8B17"),
  event: category("#FFBF00", "#E6AC00", "#CC9900"),
  sensing: category("#5CB1D6", "#47A8D1", "#2E8EB8"),
  pen: category("#0fBD8C", "#0DA57A", "#0B8E69"),
  operators: category("#59C059", "#46B946", "#389438"),
  data: category("#FF8C1A", "#FF8000", "#DB6E00"),
  data_lists: category("#FF661A", "#FF5500", "#E64D00"),
  more: category("#FF6680", "#FF4D6A", "#FF3355"),

  text: "#FFFFFF",
  workspace: "#F9F9F9",
  toolboxHover: "#4C97FF",
  toolboxSelected: "#e9eef2",
  toolboxText: "#575E75",
  toolbox: "#FFFFFF",
  flyout: "#F9F9F9",
  scrollbar: "#CECDCE",
  scrollbarHover: "#CECDCE",
  textField: "#FFFFFF",
  textFieldText: "#575E75",
  /** The preview of a drop. The editor page overrides it in `page/styles/editor.css`. */
  insertionMarker: "#000000",
  insertionMarkerOpacity: 0.2,
  dragShadowOpacity: 0.3,
  stackGlow: "#FFF200",
  stackGlowSize: 4,
  stackGlowOpacity: 1,
  replacementGlow: "#FFFFFF",
  replacementGlowSize: 2,
  replacementGlowOpacity: 1,
  colourPickerStroke: "#FFFFFF",
  fieldShadow: "rgba(0,0,0,0.1)",
  dropDownShadow: "rgba(0, 0, 0, .3)",
  numPadBackground: "#547AB2",
  numPadBorder: "#435F91",
  numPadActiveBackground: "#435F91",
  numPadText: "white",
  valueReportBackground: "#FFFFFF",
  valueReportBorder: "#AAAAAA",
  menuHover: "rgba(0, 0, 0, 0.2)",

  /** Merges colours into the palette; keys that the palette lacks are passed over. */
  overrideColours(colours?: Record<string, unknown> | null): void {
    if (colours) mergeKnownKeys(Colours, colours);
  },
};

function mergeKnownKeys(target: object, changes: object): void {
  const entries = target as Record<string, unknown>;
  for (const [key, value] of Object.entries(changes)) {
    const current = entries[key];
    if (!hasOwn(entries, key) || typeof current === "function") continue;
    if (value === null || typeof value !== "object") entries[key] = value;
    else if (current !== null && typeof current === "object") mergeKnownKeys(current, value);
  }
}
