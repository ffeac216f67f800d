import { isImeComposing } from "./ime-composing";

/** From the focused entry's place (-1 outside the menu) to the next one's; negative places count from the end. */
const MOVES: Record<string, (place: number) => number> = {
  ArrowDown: (place) => place + 1,
  ArrowUp: (place) => Math.max(place, 0) - 1,
  Home: () => 0,
  End: () => -1,
};

export function enabledEntries(menu: HTMLElement): HTMLElement[] {
  return [...menu.querySelectorAll<HTMLElement>("button:not(:disabled)")];
}

export function moveMenuFocus(menu: HTMLElement, event: KeyboardEvent): void {
  const move = MOVES[event.key];
  if (!move || isImeComposing(event)) return;
  event.preventDefault();
  event.stopPropagation();
  const entries = enabledEntries(menu);
  const place = entries.findIndex((entry) => entry.matches(":focus"));
  entries.at(move(place) % entries.length)?.focus();
}
