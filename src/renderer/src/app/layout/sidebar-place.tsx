import { cx } from "@renderer/kit/class-names";
import { ResizeHandle } from "@renderer/kit/resize-handle";
import { useAppStore } from "@renderer/store/app-store";
import { quietly } from "@renderer/store/quietly";
import { effectiveSetting } from "@renderer/store/settings/settings-slice";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { type ReactNode, useState } from "react";
import styles from "./window-layout.module.css";

const MIN_WIDTH = 240;
const MAX_WIDTH = 560;
/** What the sidebar leaves to the main column: more as long as the user has not chosen a width. */
const CHOSEN = { least: MIN_WIDTH, main: 640 };
const NOT_CHOSEN = { least: 256, main: 1024 };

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

  // From the width that is drawn, which may be less than the wanted one, so that the edge follows at once.
  const drag = (delta: number) =>
    setDragged((last) => clampWidth(Math.max(least, Math.min(last ?? width, innerWidth - main)) + delta));

  function keep() {
    if (dragged === null) return;
    void quietly(useAppStore.getState().saveSettingsAtOnce({ sidebarWidth: Math.round(dragged) }));
    setDragged(null);
  }

  const drawnWidth = `clamp(${least}px, ${width}px, 100vw - ${main}px)`;
  return (
    <>
      <div
        className={cx(styles.sidebarPlace, covering && styles.covering)}
        style={{ width: covering ? undefined : drawnWidth }}
      >
        {children}
      </div>
      {!covering && <ResizeHandle onResize={drag} onResizeEnd={keep} />}
    </>
  );
}
