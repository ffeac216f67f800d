import { Tabs as Base } from "@base-ui/react/tabs";
import type { LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import type { Choice } from "./choice";

interface Tab<Value extends string> extends Choice<Value> {
  icon?: LucideIcon;
  count?: number;
}

interface TabsProps<Value extends string> {
  label: string;
  value: Value;
  tabs: readonly Tab<Value>[];
  onChange(value: Value): void;
  /** Puts the row of tabs into a head: `head={(tabs) => <ToolHead title="…">{tabs}</ToolHead>}` */
  head?(tabs: ReactNode): ReactNode;
  /** Looks like `Segments`: for a choice inside a page, not between its sections. */
  segmented?: boolean;
  className?: string;
  /** The content of the chosen tab. */
  children: ReactNode;
}

/** The sections of one view; the arrow keys move between them. */
export function Tabs<Value extends string>({
  label,
  value,
  tabs,
  onChange,
  head = (row) => row,
  segmented,
  className,
  children,
}: TabsProps<Value>) {
  return (
    <Base.Root value={value} onValueChange={(next) => onChange(next)} className={className}>
      {head(
        <Base.List className={segmented ? "segments" : "tabs"} aria-label={label} activateOnFocus>
          {tabs.map((tab) => (
            <Base.Tab
              key={tab.value}
              className={segmented ? undefined : "tab"}
              value={tab.value}
              disabled={tab.disabled}
            >
              {tab.icon && <tab.icon className="icon" />}
              {tab.label}
              {tab.count !== undefined && <span className="small quiet">{tab.count}</span>}
            </Base.Tab>
          ))}
        </Base.List>,
      )}
      <Base.Panel value={value}>{children}</Base.Panel>
    </Base.Root>
  );
}
