import type { LucideIcon } from "lucide-react";
import type { ComponentProps, HTMLAttributes, MouseEvent, ReactNode } from "react";
import { cx } from "./class-names";
import "./item.css";

interface ItemsProps extends ComponentProps<"ul"> {
  roomy?: boolean;
  /** A line above each item. */
  ruled?: boolean;
}

/** A list of `Item`s. Their wash reaches beyond the column, so that their text lines up with it. */
export function Items({ roomy, ruled, className, ...rest }: ItemsProps) {
  return <ul className={cx("items", roomy && "roomy", ruled && "ruled", className)} {...rest} />;
}

/** An item's `lead` in a list by date: the day, and the time under it. `--when` on the list sets its width. */
export function When({ day, time }: { day: string; time?: string }) {
  return (
    <span className="when">
      {day}
      {time && <span className="small quiet">{time}</span>}
    </span>
  );
}

interface ItemProps extends Omit<HTMLAttributes<HTMLElement>, "title"> {
  /** "div" outside `Items`, as in a virtual list. */
  as?: "li" | "div";
  icon?: LucideIcon;
  /** In the icon's place: a spinner, a state, a check box. */
  lead?: ReactNode;
  title: ReactNode;
  /** Badges and figures after the title. */
  beside?: ReactNode;
  /** At the right. Those with the class "on-hover" show under the pointer and on focus. */
  actions?: ReactNode;
  /** Makes the whole item a button named by its title. Its other controls still work. */
  onOpen?(): void;
  /** Names that button, where the title alone doesn't tell what opens. */
  openLabel?: string;
  disabled?: boolean;
  /** For an item that unfolds. */
  expanded?: boolean;
  current?: boolean;
}

/** A row of several lines; each child is one line under the title. */
export function Item({
  as: Element = "li",
  icon: Icon,
  lead,
  title,
  beside,
  actions,
  onOpen,
  openLabel,
  disabled,
  expanded,
  current,
  className,
  children,
  ...rest
}: ItemProps) {
  // Words with a tooltip lie above the opener to be hovered, and would swallow its click.
  function openFromWords({ target }: MouseEvent) {
    const isWords =
      target instanceof HTMLElement && target.matches("span[data-tooltip]:not(a *, button *, label *)");
    if (isWords && !disabled) onOpen?.();
  }
  return (
    <Element
      className={cx("item", className)}
      aria-current={current || undefined}
      onClick={openFromWords}
      {...rest}
    >
      {lead}
      {Icon && <Icon className="icon" />}
      <div className="text">
        <div className="lineup">
          {onOpen ? (
            <button
              type="button"
              className="opener cut"
              aria-label={openLabel}
              aria-expanded={expanded}
              disabled={disabled}
              onClick={() => onOpen()}
            >
              <strong>{title}</strong>
            </button>
          ) : (
            <strong className="cut">{title}</strong>
          )}
          {beside}
        </div>
        {children}
      </div>
      {actions}
    </Element>
  );
}
