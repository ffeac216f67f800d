import { cx } from "@renderer/kit/class-names";
import { nextFrame, workForASlice } from "@renderer/util/time-slices";
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";

const waiting = new Set<() => void>();
let isWorking = false;

function drawNext(): true | null {
  const [draw] = waiting;
  if (!draw) return true;
  waiting.delete(draw);
  flushSync(draw);
  return null;
}

async function drawWaiting(): Promise<void> {
  isWorking = true;
  while (waiting.size > 0) {
    await nextFrame();
    workForASlice(drawNext);
  }
  isWorking = false;
}

function awaitTurn(draw: () => void): () => void {
  waiting.add(draw);
  if (!isWorking) void drawWaiting();
  return () => waiting.delete(draw);
}

function isOnScreen(element: Element | null): boolean {
  const box = element?.getBoundingClientRect();
  return box !== undefined && box.bottom > 0 && box.top < innerHeight;
}

interface GradualProps {
  ref?: RefObject<HTMLDivElement | null>;
  /** The room to hold while the content is not drawn. Without it the content is simply drawn. */
  heldHeight?: string;
  className?: string;
  children: ReactNode;
}

/** A part of something too long for one frame: drawn in its turn, and not laid out while out of sight. */
export function Gradual({ ref, heldHeight, className, children }: GradualProps) {
  const ownRef = useRef<HTMLDivElement>(null);
  const element = ref ?? ownRef;
  const [drawn, setDrawn] = useState(!heldHeight);
  if (!drawn && !heldHeight) setDrawn(true);

  useLayoutEffect(() => {
    if (drawn) return;
    if (isOnScreen(element.current)) return setDrawn(true);
    return awaitTurn(() => setDrawn(true));
  }, [drawn, element]);

  return (
    <div
      ref={element}
      className={cx(className, heldHeight && "[content-visibility:auto] [overflow-clip-margin:0.25rem]")}
      style={{
        containIntrinsicHeight: `auto ${heldHeight ?? "none"}`,
        height: drawn ? undefined : heldHeight,
      }}
    >
      {drawn && children}
    </div>
  );
}
