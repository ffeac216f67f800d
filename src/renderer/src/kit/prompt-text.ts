export const DIALOG_TOGGLE_LABEL = "Alt+O";

/** By the physical key, so that it works on every keyboard layout. */
export function isDialogToggleKey(event: KeyboardEvent): boolean {
  return event.code === "KeyO" && event.altKey && !event.ctrlKey && !event.metaKey && !event.shiftKey;
}

export function splitPromptText(text: string): { heading: string; body: string } {
  const [heading = "", ...rest] = text.trim().split("\n");
  return { heading: heading.trim(), body: rest.join("\n").trim() };
}
