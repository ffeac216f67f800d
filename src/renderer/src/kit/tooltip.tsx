import { Tooltip } from "@base-ui/react/tooltip";
import { useEffect, useState } from "react";

const HOVER_DELAY_MS = 500;
const HIDING_EVENTS = ["pointerdown", "keydown", "focusout", "wheel"] as const;

interface Tip {
  anchor: HTMLElement;
  text: string;
}

function tipAt(target: EventTarget | null): Tip | null {
  // Over an open menu it would cover the first choices.
  if (!(target instanceof Element) || target.closest("[data-popup-open]")) return null;
  const anchor = target.closest<HTMLElement>("[data-tooltip]");
  if (anchor?.dataset.tooltip) return { anchor, text: anchor.dataset.tooltip };
  const cut = target.closest<HTMLElement>(".cut");
  const isCutOff = cut && cut.scrollWidth > cut.clientWidth && !cut.closest("[title]");
  return isCutOff ? { anchor: cut, text: cut.textContent } : null;
}

function useTip(): Tip | null {
  const [tip, setTip] = useState<Tip | null>(null);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let anchor: HTMLElement | undefined;
    const listening = new AbortController();
    const options = { capture: true, passive: true, signal: listening.signal };

    function hide() {
      clearTimeout(timer);
      setTip(null);
    }

    function aimAt(target: EventTarget | null) {
      const next = tipAt(target);
      if (next && next.anchor === anchor) return;
      anchor = next?.anchor;
      hide();
      if (next) timer = setTimeout(() => next.anchor.isConnected && setTip(tipAt(target)), HOVER_DELAY_MS);
    }

    window.addEventListener("pointerover", (event) => aimAt(event.target), options);
    window.addEventListener("pointerout", (event) => event.relatedTarget ?? aimAt(null), options);
    window.addEventListener("keyup", (event) => event.key === "Tab" && aimAt(event.target), options);
    for (const name of HIDING_EVENTS) window.addEventListener(name, hide, options);
    return () => {
      listening.abort();
      clearTimeout(timer);
    };
  }, []);

  return tip;
}

/**
 * The page's one tooltip, so that a long chat doesn't pay for one per button. It shows the `data-tooltip` of any
 * element that is hovered or reached with Tab, and the whole text of a `.cut` name that ends in dots.
 */
export function TooltipLayer() {
  const tip = useTip();
  if (!tip) return null;
  return (
    <Tooltip.Root open onOpenChange={letEventPass}>
      <Tooltip.Portal>
        <Tooltip.Positioner
          anchor={tip.anchor}
          side={tip.anchor.dataset.tooltipSide === "left" ? "left" : "bottom"}
          sideOffset={6}
          className="pointer-events-none z-(--z-tooltip) data-anchor-hidden:hidden"
        >
          <Tooltip.Popup className="tooltip" role="tooltip">
            {tip.text}
          </Tooltip.Popup>
        </Tooltip.Positioner>
      </Tooltip.Portal>
    </Tooltip.Root>
  );
}

/** A tooltip never uses up an Escape that was meant for the running turn. */
function letEventPass(_open: boolean, details: Tooltip.Root.ChangeEventDetails): void {
  details.cancel();
  details.allowPropagation();
}
