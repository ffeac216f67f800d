import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cx } from "./class-names";

interface EmptyStateProps {
  icon?: LucideIcon;
  title?: string;
  /** One `Button` that leads on. */
  action?: ReactNode;
  className?: string;
  children?: ReactNode;
}

/** What a list or a view shows while it has nothing. */
export function EmptyState({ icon: Icon, title, action, className, children }: EmptyStateProps) {
  return (
    <div className={cx("empty", className)}>
      {Icon && <Icon className="icon large" />}
      {title && <strong>{title}</strong>}
      {children && <p className="max-w-md wrap-anywhere">{children}</p>}
      {action}
    </div>
  );
}
