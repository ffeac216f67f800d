import { Menu as Base } from "@base-ui/react/menu";
import { Check, type LucideIcon } from "lucide-react";
import { type KeyboardEvent, type ReactNode, useState } from "react";
import { cx } from "./class-names";
import { leadsLetterOn, stopTypedWords } from "./menu-words";
import { POSITIONER_PROPS, type PopupProps } from "./popover";
import { useOpenState } from "./use-open-state";

interface MenuProps extends PopupProps {
  /**
   * Only arrows and clicks mark an item, not its first letters: for what stands beside a message, and what nobody may
   * choose by mistake.
   */
  ignoresLetters?: boolean;
}

/** `<Menu trigger={<Button>More</Button>}><MenuItem label="Rename" onSelect={rename} /></Menu>` */
export function Menu({ trigger, side, align = "start", ignoresLetters, ...popup }: MenuProps) {
  const { className, children, ...state } = popup;
  const openState = useOpenState(state);
  return (
    <Base.Root modal={false} {...openState}>
      <Base.Trigger render={trigger} />
      <Base.Portal>
        <Base.Positioner side={side} align={align} {...POSITIONER_PROPS}>
          <MenuPopup
            className={cx("popover menu", className)}
            ignoresLetters={ignoresLetters}
            close={() => openState.onOpenChange(false)}
          >
            {children}
          </MenuPopup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}

interface MenuPopupProps extends Pick<MenuProps, "className" | "children" | "ignoresLetters"> {
  close(): void;
}

function MenuPopup({ ignoresLetters, close, ...look }: MenuPopupProps) {
  const [stopWords] = useState(() => stopTypedWords(ignoresLetters));
  function onKeyDownCapture(event: KeyboardEvent) {
    if (!ignoresLetters || !leadsLetterOn(event)) return stopWords(event);
    event.stopPropagation();
    // It would cover what is typed.
    close();
  }
  return <Base.Popup {...look} onKeyDownCapture={onKeyDownCapture} />;
}

interface MenuItemProps {
  label: string;
  /** A quiet second line. */
  description?: string;
  icon?: LucideIcon;
  iconColor?: string;
  /** Only shown; the menu binds no key. */
  shortcut?: string;
  /** Given, true or false, the item is one choice of several; the chosen one has a tick. */
  checked?: boolean;
  danger?: boolean;
  disabled?: boolean;
  /** The owner closes the menu, once the choice has taken effect. */
  staysOpen?: boolean;
  onSelect(): void;
}

export function MenuItem({
  label,
  description,
  icon: Icon,
  iconColor,
  shortcut,
  checked,
  danger,
  disabled,
  staysOpen,
  onSelect,
}: MenuItemProps) {
  const choice = checked !== undefined && { role: "menuitemradio", "aria-checked": checked };
  return (
    <Base.Item
      className={cx("row", danger && "danger")}
      label={label}
      disabled={disabled}
      closeOnClick={!staysOpen}
      onClick={() => onSelect()}
      {...choice}
    >
      {Icon && <Icon className="icon" style={{ color: iconColor }} />}
      <span className="name">
        {label}
        {description && <span className="small quiet block pb-0.5">{description}</span>}
      </span>
      {shortcut && <kbd>{shortcut}</kbd>}
      {checked !== undefined && <Check className={cx("icon check", !checked && "invisible")} />}
    </Base.Item>
  );
}

export function MenuGroup({ heading, children }: { heading: string; children: ReactNode }) {
  return (
    <Base.Group>
      <Base.GroupLabel className="heading">{heading}</Base.GroupLabel>
      {children}
    </Base.Group>
  );
}
