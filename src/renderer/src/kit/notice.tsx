import { CircleAlert, CircleCheck, CircleX, Info, type LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cx } from "./class-names";

const ICONS = { info: Info, plain: Info, good: CircleCheck, warn: CircleAlert, bad: CircleX };

export type NoticeVariant = keyof typeof ICONS;

interface NoticeProps {
  variant?: NoticeVariant;
  icon?: LucideIcon;
  /** A `LinkButton` or the like, at the right. */
  action?: ReactNode;
  /** One line high, for a result right under its controls. */
  slim?: boolean;
  className?: string;
  children: ReactNode;
}

/** A result or a warning, in the place it is about. Screen readers announce it. */
export function Notice({
  variant = "info",
  icon: Icon = ICONS[variant],
  action,
  slim,
  className,
  children,
}: NoticeProps) {
  return (
    <div
      className={cx("notice", variant, slim && "slim", className)}
      role={variant === "bad" ? "alert" : "status"}
    >
      <Icon className="icon" />
      <p>{children}</p>
      {action}
    </div>
  );
}
