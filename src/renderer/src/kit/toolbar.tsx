import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./toolbar.css";

/** Controls in a line that wraps; the class "end" starts the right side. `pinned` stays at the foot of a high `Page`. */
export function Toolbar({ pinned, className, ...rest }: ComponentProps<"div"> & { pinned?: boolean }) {
  return <div className={cx("toolbar", pinned && "pinned", className)} {...rest} />;
}
