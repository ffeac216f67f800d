import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./toolbar.css";

interface ToolbarProps extends ComponentProps<"div"> {
  /** Stays at the foot of its `Page`. A "high" one would hide too much in a low window, and ends the page there. */
  pinned?: boolean | "high";
}

/** Controls in a line that wraps; the class "end" starts the right side. */
export function Toolbar({ pinned, className, ...rest }: ToolbarProps) {
  return (
    <div className={cx("toolbar", pinned && "pinned", pinned === "high" && "high", className)} {...rest} />
  );
}
