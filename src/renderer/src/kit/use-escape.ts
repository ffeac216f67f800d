import { useEffectEvent, useLayoutEffect } from "react";
import { isImeComposing } from "./ime-composing";

const layers: (() => void)[] = [];

function onKeyDown(event: KeyboardEvent): void {
  if (event.key !== "Escape" || isImeComposing(event)) return;
  event.preventDefault();
  event.stopPropagation();
  layers.at(-1)?.();
}

/**
 * Takes the Escape key while `active`, wherever the focus is. One press reaches only the surface that became
 * active last. An Escape that no surface takes stops the running turn, so everything that closes or cancels on
 * Escape goes through here; the kit's dialogs, menus and popovers already do.
 */
export function useEscape(onEscape: () => void, active = true): void {
  const handleEscape = useEffectEvent(onEscape);

  useLayoutEffect(() => {
    if (!active) return;
    const layer = () => handleEscape();
    layers.push(layer);
    window.addEventListener("keydown", onKeyDown, true);
    return () => {
      layers.splice(layers.indexOf(layer), 1);
      if (layers.length === 0) window.removeEventListener("keydown", onKeyDown, true);
    };
  }, [active]);
}
