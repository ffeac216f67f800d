import type { ComponentProps } from "react";
import { cx } from "./class-names";
import "./page.css";

interface PageProps extends ComponentProps<"div"> {
  /** "text" is narrower, for writing; "fill" takes the whole pane and lets its own panes scroll. */
  variant?: "text" | "fill";
}

/** A screen of the content half. The pieces in it follow its width, not the window's. `ref` is the scroller. */
export function Page({ variant, className, children, ...rest }: PageProps) {
  return (
    <div
      className={cx(
        "min-h-0 flex-1",
        variant === "fill" ? "flex flex-col" : "scroll [scrollbar-gutter:stable]",
      )}
      {...rest}
    >
      <div className={cx("column page", variant, className)}>{children}</div>
    </div>
  );
}
