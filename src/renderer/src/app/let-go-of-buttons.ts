import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";

const isInPopup = (target: EventTarget | null) =>
  target instanceof Element && target.closest("[role=dialog], [role=alertdialog], [role=menu]") !== null;

/**
 * Once the user has gone elsewhere, a blank, typed or pressed to scroll on, must not press again what was pressed before.
 * Only a button that has led there by a key, by itself or by the dialog that it opened, keeps the focus, for whoever works
 * by keyboard alone.
 */
export function letGoOfButtons(): () => void {
  let pressedByKey: EventTarget | null = null;
  function notePress(event: Event) {
    if (isInPopup(event.target)) return;
    const isByKey = event instanceof KeyboardEvent && (event.key === "Enter" || event.key === " ");
    pressedByKey = isByKey ? event.target : null;
  }
  const listening = new AbortController();
  const first = { signal: listening.signal, capture: true };
  for (const press of ["keydown", "pointerdown"]) window.addEventListener(press, notePress, first);

  function letGo() {
    const { activeElement } = document;
    if (!(activeElement instanceof HTMLButtonElement) || isInPopup(activeElement)) return;
    if (activeElement !== pressedByKey) activeElement.blur();
  }
  const stops = [
    useContentNavigation.subscribe(({ target }, before) => target !== before.target && letGo()),
    useAppStore.subscribe(({ currentView }, before) => currentView !== before.currentView && letGo()),
  ];
  return () => {
    listening.abort();
    for (const stop of stops) stop();
  };
}
