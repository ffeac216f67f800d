import type { ComponentProps } from "react";
import { cx } from "./class-names";

export interface BadgeProps extends ComponentProps<"span"> {
  /** "tone" is for what runs now; "count" sits on the corner of an icon button. */
  variant?: "tone" | "good" | "warn" | "bad" | "special" | "count";
}

export function Badge({ variant, className, ...rest }: BadgeProps) {
  return <span className={cx("badge", variant, className)} {...rest} />;
}
