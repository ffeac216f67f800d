import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { cx } from "./class-names";
import { Spinner } from "./spinner";

export interface ButtonProps extends ComponentProps<"button"> {
  /** At most one "primary" in sight; "bare" has no ground until hovered. */
  variant?: "primary" | "danger" | "bare";
  /** 28 px in tool strips, 40 px for the answers to a question; otherwise 32 px. */
  size?: "short" | "tall";
  icon?: LucideIcon;
  /** Shows a spinner and ignores presses, but keeps the focus. */
  busy?: boolean;
}

/** `<Button variant="primary" icon={Plus} onClick={add}>New task</Button>` */
export function Button({
  variant,
  size,
  icon: Icon,
  busy,
  className,
  children,
  onClick,
  ...rest
}: ButtonProps) {
  return (
    <button
      type="button"
      className={cx("button", variant, size, className)}
      aria-busy={busy || undefined}
      onClick={busy ? (event) => event.preventDefault() : onClick}
      {...rest}
    >
      {busy ? <Spinner tiny /> : Icon && <Icon className="icon" />}
      {children}
    </button>
  );
}

/** An action inside or beside running text. */
export function LinkButton({ className, ...rest }: ComponentProps<"button">) {
  return <button type="button" className={cx("link", className)} {...rest} />;
}
