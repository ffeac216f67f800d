import { PREVIEW_ELEMENT } from "@shared/shell/preview-element";
import { createElement } from "react";

/** A local file in isolation. What it may do there is the host's decision. */
export function EmbeddedView({ partition, src, label }: { partition: string; src: string; label: string }) {
  return createElement(PREVIEW_ELEMENT, {
    partition,
    src,
    role: "group",
    "aria-label": label,
    className: "block min-h-0 flex-1 border-border border-t",
  });
}
