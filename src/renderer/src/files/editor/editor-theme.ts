// Not a stylesheet: the library's own rules stand in no layer, and would win over any of ours.
import { EditorView } from "@codemirror/view";

/**
 * Named for the text and again for the completion list, which has a font rule of its own in the
 * library. A glyph that one font lacks is looked for in the next.
 */
const FONTS = `"JetBrains Mono Variable", "JetBrains Mono", "OpenMoji Color", "Fira Code", "Cascadia Code", monospace`;
/**
 * Mixed by the browser from the theme's variables, so line numbers and fold markers follow a
 * change of theme without a new extension.
 */
const PALE = "color-mix(in oklab, var(--color-muted) 55%, var(--color-app))";
/**
 * Used as a mask: only the shape of the stroke counts, and the colour comes from the background of
 * the marker. An image in a data URL can't read the page's variables. A bare # in it would cut the
 * URL short, and a single quote would end the string.
 */
const CHEVRON = `url('data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10" fill="none" stroke="black" stroke-width="1.25" stroke-linecap="round" stroke-linejoin="round"><path d="m2 3.5 3 3 3-3"/></svg>')`;
const LINE = "1px solid var(--color-border)";

/**
 * The "&" is the editor's own element. Line height is rounded to an even number of pixels: at
 * 14px, 1.55em is 21.7px and becomes 22px. The fold marker is 1lh high to match a row, and a
 * quarter turn back makes its chevron point right when folded. Turning "calt" off keeps signs such
 * as "=>" from merging into one glyph. The long selection selector repeats the library's own for a
 * focused editor, which would outweigh the short one.
 */
const text = EditorView.theme({
  "&": { height: "100%", background: "var(--color-app)", color: "var(--color-primary)" },
  "&.cm-focused": { outline: "none" },
  ".cm-scroller": {
    fontFamily: FONTS,
    fontFeatureSettings: '"calt" 0',
    lineHeight: "round(1.55em, 2px)",
    "--thumb": "var(--color-scrollbar)",
  },
  ".cm-content": { padding: "0 0 1rem", caretColor: "var(--color-primary)" },
  ".cm-line": { padding: "0 0.75rem" },
  ".cm-cursor, .cm-dropCursor": { borderLeftColor: "var(--color-primary)" },
  ".cm-activeLine, .cm-activeLineGutter": { background: "var(--cm-active-line-bg)" },
  ".cm-selectionBackground, &.cm-focused > .cm-scroller > .cm-selectionLayer .cm-selectionBackground": {
    background: "var(--cm-selection-bg)",
  },
  ".cm-selectionMatch": { background: "var(--cm-selection-match-bg)" },
  "&.cm-focused .cm-matchingBracket": { background: "var(--color-wash-press)" },
  ".cm-searchMatch": { background: "var(--color-warning-bg)" },
  ".cm-searchMatch-selected": { outline: "1px solid var(--color-warn)" },
  ".cm-foldPlaceholder": { background: "var(--color-wash)", border: "none", color: "var(--color-quiet)" },

  ".cm-gutters": { background: "var(--color-app)", color: "var(--color-muted)" },
  ".cm-gutters.cm-gutters-before": { border: "none", borderRight: LINE },
  ".cm-lineNumbers .cm-gutterElement": {
    minWidth: "calc(3ch + 0.5rem)",
    padding: "0 0 0 0.5rem",
    color: PALE,
  },
  ".cm-lineNumbers .cm-activeLineGutter": { color: "var(--color-muted)" },
  ".cm-foldGutter .cm-fold-marker": {
    display: "block",
    width: "20px",
    height: "1lh",
    padding: 0,
    background: PALE,
    mask: `${CHEVRON} center / 10px 10px no-repeat`,
  },
  ".cm-foldGutter .cm-fold-marker:hover": { background: "var(--color-primary)" },
  ".cm-folded": { rotate: "-90deg" },
});

/**
 * Spread first into the rules for fields and buttons, so that what follows there can override it.
 * Browsers give form controls a font of their own; inheriting brings back that of the panel.
 */
const CONTROL = {
  height: "1.75rem",
  margin: 0,
  padding: "0 0.5rem",
  borderRadius: "var(--round-control)",
  font: "inherit",
};

/**
 * The 2rem on the right of the search panel leave room for the close button, which is 1.75rem
 * wide. Buttons name their pressed state too, because the library paints a gradient there; the
 * background shorthand clears it.
 */
const panels = EditorView.theme({
  ".cm-panels": {
    zIndex: 1,
    background: "var(--color-margin)",
    color: "var(--color-primary)",
    fontSize: "var(--type-ui)",
  },
  ".cm-panels-bottom": { borderTop: LINE },
  ".cm-panel.cm-search, .cm-dialog": {
    padding: "0.5rem 2rem 0.25rem 0.75rem",
    "& input, & button, & label": { margin: "0 0.25rem 0.25rem 0", verticalAlign: "middle" },
    "& label": { display: "inline-block", marginRight: "0.5rem", fontSize: "inherit" },
    "& input[type=checkbox]": { margin: "0 0.25rem 0.125rem 0", accentColor: "var(--color-tone)" },
    "& [name=close], & .cm-dialog-close": {
      top: "0.5rem",
      width: "1.75rem",
      height: "1.75rem",
      margin: 0,
      fontSize: "var(--type-read)",
      cursor: "pointer",
    },
  },
  ".cm-textfield": {
    ...CONTROL,
    border: "1px solid var(--color-border-strong)",
    background: "var(--color-app)",
  },
  ".cm-button, .cm-button:active": {
    ...CONTROL,
    border: "none",
    background: "var(--color-wash)",
    cursor: "pointer",
  },
  ".cm-search .cm-textfield": { width: "9rem" },
  ".cm-button:hover": { background: "var(--color-wash-hover)" },

  ".cm-tooltip": {
    overflow: "hidden",
    border: "1px solid var(--color-raised-line)",
    borderRadius: "var(--round-control)",
    background: "var(--color-raised)",
    boxShadow: "var(--shadow-mid)",
  },
  ".cm-tooltip.cm-tooltip-autocomplete > ul": { fontFamily: FONTS },
  ".cm-tooltip.cm-tooltip-autocomplete > ul > li": { padding: "0.125rem 0.5rem" },
  ".cm-tooltip-autocomplete ul li[aria-selected]": {
    background: "var(--color-wash-hover)",
    color: "inherit",
  },
});

/**
 * The two share no selector, so their order doesn't matter. Colours are variables throughout,
 * which lets this stay outside the slot that is reconfigured when the theme changes.
 */
export const editorTheme = [text, panels];
