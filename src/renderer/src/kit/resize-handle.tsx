import { type PointerEvent, useRef } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import "./resize-handle.css";

interface ResizeHandleProps {
  /** Pixels since the previous report, positive to the right or downwards. */
  onResize(delta: number): void;
  onResizeEnd?(): void;
  axis?: "x" | "y";
}

/** Stands between two panes and takes no room. The pointer is captured, so its shape holds all over the page. */
export function ResizeHandle({ onResize, onResizeEnd, axis = "x" }: ResizeHandleProps) {
  const { t } = useTranslation();
  const last = useRef(0);
  const positionOf = (event: PointerEvent) => (axis === "x" ? event.clientX : event.clientY);

  function grab(event: PointerEvent) {
    if (event.button !== 0) return;
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    last.current = positionOf(event);
  }

  function drag(event: PointerEvent) {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    // Drawn at once: a quick hand lets go before React would get to it, and the end must know the last width.
    flushSync(() => onResize(positionOf(event) - last.current));
    last.current = positionOf(event);
  }

  return (
    <div
      className="resize-handle"
      data-axis={axis}
      data-tooltip={t("app.resizeHandle.title")}
      onPointerDown={grab}
      onPointerMove={drag}
      onLostPointerCapture={() => onResizeEnd?.()}
    />
  );
}
