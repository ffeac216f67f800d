import type { ReactNode } from "react";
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

/** Lined tabs, each of which is a place that the user goes to. For the sections of one view there are `Tabs`. */
export function ViewTabs<Value extends string>({
  label,
  value,
  tabs,
  onChange,
  plain,
  children,
}: ViewTabsProps<Value>) {
  return (
    <nav className={cx("tabs", !plain && "lined")} aria-label={label}>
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
