const UI_FONT_VARIABLE = "--ui-font-family";
const FALLBACK_FAMILIES = "'OpenMoji Color', system-ui, sans-serif";

function escapeInCssString(character: string): string {
  const code = character.charCodeAt(0);
  const special = character === '"' || character === "\\" || code < 32 || code === 127;
  return special ? `\\${code.toString(16)} ` : character;
}

/** The name is one CSS string, so commas and quotes in it cannot add families. Empty for no name. */
export function uiFontStack(family: string): string {
  const name = Array.from(family.trim(), escapeInCssString).join("");
  return name && `"${name}", ${FALLBACK_FAMILIES}`;
}

export function applyUiFont(family: string): void {
  const { style } = document.documentElement;
  const stack = uiFontStack(family);
  if (stack) style.setProperty(UI_FONT_VARIABLE, stack);
  else style.removeProperty(UI_FONT_VARIABLE);
}

export function applyUiFontSize(pixels: number): void {
  document.documentElement.style.fontSize = `${pixels}px`;
}
