import type { LucideIcon } from "lucide-react";
import { type ComponentProps, createContext, use } from "react";

/** Whether the pointer or the focus has been on the message, before which nobody sees its actions. */
export const ApproachedContext = createContext(false);

interface ActionButtonProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  /** The tooltip, and the name for screen readers. */
  title: string;
  /** Shown after the icon. */
  label?: string;
}

/** An action of a message. Its icon waits until it can be seen: icons are a third of what a message costs to draw. */
export function ActionButton({ icon: Icon, title, label, ...rest }: ActionButtonProps) {
  return (
    <button
      type="button"
      className={label ? "button bare short" : "icon-button short"}
      aria-label={title}
      data-tooltip={title}
      {...rest}
    >
      {use(ApproachedContext) && <Icon className="icon" />}
      {label}
    </button>
  );
}
