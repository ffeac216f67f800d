import type { LucideIcon } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { cx } from "./class-names";

export interface RowProps extends ComponentProps<"button"> {
  /** Before the icon, or in its place: a chevron, a spinner, a state. */
  lead?: ReactNode;
  icon?: LucideIcon;
  /** Ends in dots when too long, and then shows whole as the tooltip. */
  label: string;
  /** A quiet count or time at the right. */
  more?: ReactNode;
  /** The place the user is at. For the highlight of a list, pass `role="option"` and `aria-selected`. */
  current?: boolean;
}

/** A line of a list that opens something. Children stand at its right end. */
export function Row({ lead, icon: Icon, label, more, current, className, children, ...rest }: RowProps) {
  return (
    <button
      type="button"
      className={cx("row", className)}
      aria-current={current ? "page" : undefined}
      {...rest}
    >
      {lead}
      {Icon && <Icon className="icon" />}
      <span className="name cut">{label}</span>
      {more !== undefined && <span className="more shrink-0">{more}</span>}
      {children}
    </button>
  );
}
