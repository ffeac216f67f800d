import { type ReactNode, useEffect, useRef, useState } from "react";

interface ExteriorModelProps {
  kind: "aircraft" | "vehicle";
  /** Of the aircraft's model. */
  aircraftUrl?: string;
  /** Shown where nothing can be drawn in three dimensions. */
  fallback: ReactNode;
}

/** An aircraft or a car that can be turned around. */
export function ExteriorModel({ kind, aircraftUrl = "", fallback }: ExteriorModelProps) {
  const area = useRef<HTMLDivElement>(null);
  const [failed, setFailed] = useState(false);

  useEffect(() => {
    const removal = new AbortController();
    const { signal } = removal;
    async function show() {
      const { showExterior } = await import("./exterior-scene");
      if (signal.aborted || !area.current) return;
      const exterior = kind === "aircraft" ? { kind, url: aircraftUrl } : { kind };
      await showExterior(area.current, exterior, signal);
    }
    show().catch(() => signal.aborted || setFailed(true));
    return () => removal.abort();
  }, [kind, aircraftUrl]);

  if (failed) return fallback;
  return (
    <div
      ref={area}
      role="img"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys turn it
      tabIndex={0}
      aria-label={`Illustrative rotatable ${kind} exterior; drag or use arrow keys to rotate`}
      data-turned-by-keys
      className="h-[340px] w-full cursor-grab touch-none rounded-card [&>canvas]:size-full"
    />
  );
}
