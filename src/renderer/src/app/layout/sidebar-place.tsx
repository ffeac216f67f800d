import { cx } from "@renderer/kit/class-names";
import { ResizeHandle } from "@renderer/kit/resize-handle";
import { useAppStore } from "@renderer/store/app-store";
import { quietly } from "@renderer/store/quietly";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { type ReactNode, useRef, useState } from "react";
import { LEAST_PAGE_WIDTH } from "./use-room-for-preview";
import styles from "./window-layout.module.css";

const MIN_WIDTH = 240;
const MAX_WIDTH = 560;
/** Until the user has chosen a width, the main column keeps more room, and the sidebar what its texts need. */
const CHOSEN = { least: `${MIN_WIDTH}px`, main: "640px" };
const NOT_CHOSEN = { least: "16rem", main: "1024px" };

/** A settings file edited by hand may hold anything. */
function clampWidth(width: unknown): number {
  const wanted = Number.isFinite(width) ? Number(width) : DEFAULT_SETTINGS.sidebarWidth;
  return Math.min(Math.max(wanted, MIN_WIDTH), MAX_WIDTH);
}

interface SidebarPlaceProps {
  /** On a narrow window the sidebar lies over the main column, at a width of its own. */
  covering: boolean;
  children: ReactNode;
}

/** Holds the sidebar at the width to which the user dragged its edge. */
export function SidebarPlace({ covering, children }: SidebarPlaceProps) {
  const saved = useAppStore((state) => effectiveSetting(state, "sidebarWidth"));
  const [dragged, setDragged] = useState<number | null>(null);
  const width = dragged ?? clampWidth(saved);
  const { least, main } = dragged === null && width === DEFAULT_SETTINGS.sidebarWidth ? NOT_CHOSEN : CHOSEN;
  const place = useRef<HTMLDivElement>(null);

  // From the width that is drawn, which may differ from the wanted one, so that the edge follows at once.
  const drag = (delta: number) => setDragged(clampWidth((place.current?.offsetWidth ?? width) + delta));

  function keep() {
    if (dragged === null) return;
    void quietly(useAppStore.getState().saveSettingsAtOnce({ sidebarWidth: Math.round(dragged) }));
    setDragged(null);
  }

  const besidePanels = `100cqw - var(--content-inspector-width, 0px) - ${LEAST_PAGE_WIDTH}px`;
  const drawnWidth = `clamp(${least}, ${width}px, min(100vw - ${main}, ${besidePanels}))`;
  return (
    <>
      <div
        ref={place}
        className={cx(styles.sidebarPlace, covering && styles.covering)}
        style={{ width: covering ? undefined : drawnWidth }}
      >
        {children}
      </div>
      {!covering && <ResizeHandle onResize={drag} onResizeEnd={keep} />}
    </>
  );
}
