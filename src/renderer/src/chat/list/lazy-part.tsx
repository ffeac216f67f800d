import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";
import { registerUndrawn, type Stage } from "./lazy-drawing";
import styles from "./message-list.module.css";
import { estimateRem, type Stretch } from "./stretches";

interface LazyPartProps {
  kind: "section" | "stretch";
  /** What it holds. */
  stretches: Stretch[];
  /** The end of the conversation is drawn from the start. */
  newest: boolean;
  children: ReactNode;
}

/** The browser may skip a stretch that is out of sight, but only once it knows its true height. */
function skipOnceMeasured(element: Element): () => void {
  const observer = new ResizeObserver(([entry]) => {
    if (!entry?.contentRect.height) return;
    observer.disconnect();
    requestAnimationFrame(() => element.toggleAttribute("data-measured", true));
  });
  observer.observe(element);
  return () => {
    observer.disconnect();
    element.removeAttribute("data-measured");
  };
}

/** A part of the conversation that only holds its place until it is told to draw. */
export function LazyPart({ kind, stretches, newest, children }: LazyPartProps) {
  const element = useRef<HTMLDivElement>(null);
  const [stage, advance] = useState<Stage>(newest ? "drawn" : "empty");
  const drawn = stage === "drawn";
  const skippable = drawn && kind === "stretch" && !newest;

  useLayoutEffect(() => {
    if (!drawn && element.current) return registerUndrawn(element.current, { stretches, advance });
  }, [drawn, stretches]);

  useEffect(() => {
    if (skippable && element.current) return skipOnceMeasured(element.current);
  }, [skippable]);

  return (
    <div
      ref={element}
      className={drawn ? styles[kind] : styles.undrawn}
      data-part={drawn ? kind : "undrawn"}
      style={drawn ? undefined : { height: `${estimateRem(stretches)}rem` }}
    >
      {stage !== "empty" && children}
    </div>
  );
}
