import type { LucideIcon } from "lucide-react";
import { type RefObject, useCallback, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { enabledEntries, moveMenuFocus } from "./menu-focus";
import { stopTypedWords } from "./menu-words";
import { useEscape } from "./use-escape";

const MENU_WIDTH = 220;
const MENU_ITEM_HEIGHT = 32;
const MENU_FRAME_HEIGHT = 20;
const PADDING = 8;
/** Keeps the click or key press that opened the menu from closing it. */
const ARM_DELAY_MS = 10;
/** Not "scroll": the page scrolls by itself while an answer streams. */
const CONTEXT_MENU_USER_SCROLL_EVENTS = ["wheel", "touchmove"] as const;
/** What the event of the keyboard's menu key gives as its mouse button. */
const NO_BUTTON = -1;

export interface ContextMenuItem {
  id: string;
  label: string;
  icon?: LucideIcon;
  /** Only shown; the menu binds no key. */
  shortcut?: string;
  disabled?: boolean;
  divider?: boolean;
  action(): unknown;
}

export function menuDivider(id: string): ContextMenuItem {
  return { id, label: "", divider: true, action() {} };
}

type OpeningEvent = Pick<
  MouseEvent,
  "target" | "clientX" | "clientY" | "preventDefault" | "stopPropagation"
> & {
  button?: number;
};

interface OpenMenu {
  x: number;
  y: number;
  items: ContextMenuItem[];
  byKeyboard: boolean;
}

function placeMenu({ clientX, clientY, button }: OpeningEvent, items: ContextMenuItem[]): OpenMenu {
  const height = items.filter((item) => !item.divider).length * MENU_ITEM_HEIGHT + MENU_FRAME_HEIGHT;
  const x = Math.min(clientX, innerWidth - MENU_WIDTH - PADDING);
  const y = Math.min(clientY, innerHeight - height - PADDING);
  return { x, y, items, byKeyboard: button === NO_BUTTON };
}

/** The place comes from an estimated size. This shifts a menu that turns out larger back into the window. */
const overhang = (windowSize: string, start: number) =>
  `min(0px, ${windowSize} - ${start + PADDING}px - 100%)`;

/**
 * `onContextMenu={(event) => show(event, items)}`, and `{ContextMenuComponent}` anywhere in the output. With `current`, an
 * open menu offers that: entries that had to wait for something can then be chosen.
 */
export function useContextMenu(current?: ContextMenuItem[]) {
  const [menu, setMenu] = useState<OpenMenu | null>(null);
  const focusedBefore = useRef<Element | null>(null);

  const show = useCallback((event: OpeningEvent, items: ContextMenuItem[]) => {
    event.preventDefault();
    event.stopPropagation();
    // A second menu would only cover the open one.
    if (event.target instanceof Element && event.target.closest("[role=menu]")) return;
    focusedBefore.current ??= document.activeElement;
    setMenu(placeMenu(event, items));
  }, []);

  const hide = useCallback(() => {
    // A click into a field closes the menu too, and the user goes on to type there.
    const inField = document.activeElement?.matches(":read-write");
    if (!inField && focusedBefore.current instanceof HTMLElement)
      focusedBefore.current.focus({ preventScroll: true });
    focusedBefore.current = null;
    setMenu(null);
  }, []);

  return {
    show,
    hide,
    ContextMenuComponent: menu && <ContextMenu menu={menu} items={current ?? menu.items} hide={hide} />,
  };
}

function useDismissal(hide: () => void) {
  const ref = useRef<HTMLDivElement>(null);
  useEscape(hide);

  useEffect(() => {
    const listening = new AbortController();
    const options = { capture: true, passive: true, signal: listening.signal };
    const hideIfOutside = ({ target }: Event) => {
      if (!(target instanceof Node && ref.current?.contains(target))) hide();
    };

    for (const name of CONTEXT_MENU_USER_SCROLL_EVENTS) window.addEventListener(name, hide, options);
    const arming = setTimeout(() => {
      document.addEventListener("click", hideIfOutside, options);
      document.addEventListener("contextmenu", hideIfOutside, options);
      document.addEventListener("keydown", (event) => event.key === "Tab" && hide(), options);
    }, ARM_DELAY_MS);

    return () => {
      clearTimeout(arming);
      listening.abort();
    };
  }, [hide]);

  return ref;
}

/** The arrows work wherever the focus is: a disabled first entry leaves it outside the menu. */
function useMenuFocus(ref: RefObject<HTMLElement | null>, { byKeyboard }: OpenMenu) {
  useEffect(() => {
    const menu = ref.current;
    if (!menu) return;
    (byKeyboard ? enabledEntries(menu)[0] : menu.querySelector("button"))?.focus();
    const stopWords = stopTypedWords(true);
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.target instanceof Node && menu.contains(event.target)) stopWords(event);
      moveMenuFocus(menu, event);
    };
    window.addEventListener("keydown", onKeyDown, true);
    return () => window.removeEventListener("keydown", onKeyDown, true);
  }, [ref, byKeyboard]);
}

function ContextMenu({ menu, items, hide }: { menu: OpenMenu; items: ContextMenuItem[]; hide(): void }) {
  const ref = useDismissal(hide);
  useMenuFocus(ref, menu);
  return createPortal(
    <div
      ref={ref}
      className="popover menu context-menu"
      style={{
        left: menu.x,
        top: menu.y,
        translate: `${overhang("100vw", menu.x)} ${overhang("100vh", menu.y)}`,
      }}
      role="menu"
      aria-orientation="vertical"
      // A press must not clear the selection that the entries act on.
      onMouseDown={(event) => event.preventDefault()}
    >
      {items.map((item, index) => (
        <Entry key={index} item={item} hide={hide} />
      ))}
    </div>,
    document.body,
  );
}

function Entry({ item, hide }: { item: ContextMenuItem; hide(): void }) {
  if (item.divider) return <hr />;
  return (
    <button
      type="button"
      role="menuitem"
      className="row"
      disabled={item.disabled}
      onClick={(event) => {
        event.stopPropagation();
        // Hide first: cut, paste and select-all need the focus back in the field.
        hide();
        item.action();
      }}
    >
      {item.icon && <item.icon className="icon" />}
      <span className="name">{item.label}</span>
      {item.shortcut && <kbd>{item.shortcut}</kbd>}
    </button>
  );
}
