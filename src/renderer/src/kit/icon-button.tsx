import type { LucideIcon } from "lucide-react";
import type { ComponentProps } from "react";
import { cx } from "./class-names";
import { Spinner } from "./spinner";

export interface IconButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  /** The name for screen readers, and the tooltip unless one is given. */
  label: string;
  tooltip?: string;
  size?: "short";
  /** The filled circle that sends, or stops what was sent. */
  variant?: "send" | "stop";
  /** Shows a spinner and ignores presses, but keeps the focus. */
  busy?: boolean;
}

const VARIANT_CLASSES = { send: "round-button", stop: "round-button stop" };

/** `<IconButton icon={Copy} label="Copy" onClick={copy} />`; add `aria-pressed` for a toggle. */
export function IconButton({
  icon: Icon,
  label,
  tooltip = label,
  size,
  variant,
  busy,
  className,
  children,
  onClick,
  ...rest
}: IconButtonProps) {
  return (
    <button
      type="button"
      className={cx(variant ? VARIANT_CLASSES[variant] : "icon-button", size, className)}
      aria-label={label}
      aria-busy={busy || undefined}
      data-tooltip={tooltip}
      onClick={busy ? (event) => event.preventDefault() : onClick}
      {...rest}
    >
      {busy ? <Spinner /> : <Icon className="icon" />}
      {children}
    </button>
  );
}
