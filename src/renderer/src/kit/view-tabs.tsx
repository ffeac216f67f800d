import { type ReactNode, useLayoutEffect, useRef } from "react";
import type { Choice } from "./choice";
import { cx } from "./class-names";
import "./view-tabs.css";

interface ViewTabsProps<Value extends string> {
  label: string;
  value: Value;
  tabs: readonly Choice<Value>[];
  onChange(value: Value): void;
  /** The second level, right under the first: no line. */
  plain?: boolean;
  /** A button at the right end. */
  children?: ReactNode;
}

/** The tabs that are just going while the focus is in them. */
let leaving: string | null = null;

/** A place may begin with a fresh page, and the tabs on it would take the keyboard focus along. */
function useFocusInNextTabs(label: string) {
  const ref = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const nav = ref.current;
    if (leaving === label) nav?.querySelector<HTMLElement>("[aria-current]")?.focus({ preventScroll: true });
    return () => {
      if (!nav?.contains(document.activeElement)) return;
      leaving = label;
      // What takes their place is drawn in the same breath.
      queueMicrotask(() => {
        leaving = null;
      });
    };
  }, [label]);
  return ref;
}

/** Lined tabs, each of which is a place that the user goes to. For the sections of one view there are `Tabs`. */
export function ViewTabs<Value extends string>({
  label,
  value,
  tabs,
  onChange,
  plain,
  children,
}: ViewTabsProps<Value>) {
  const nav = useFocusInNextTabs(label);
  return (
    <nav ref={nav} className={cx("tabs", !plain && "lined")} aria-label={label}>
      {tabs.map((tab) => (
        <button
          key={tab.value}
          type="button"
          className="tab"
          aria-current={tab.value === value ? "page" : undefined}
          disabled={tab.disabled}
          onClick={() => onChange(tab.value)}
        >
          {tab.label}
        </button>
      ))}
      {children}
    </nav>
  );
}
