import { Tabs as Base } from "@base-ui/react/tabs";
import type { ReactNode } from "react";
import type { Choice } from "./choice";

interface TabsProps<Value extends string> {
  label: string;
  value: Value;
  tabs: readonly Choice<Value>[];
  onChange(value: Value): void;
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
  className,
  children,
}: TabsProps<Value>) {
  return (
    <Base.Root value={value} onValueChange={(next) => onChange(next)} className={className}>
      <Base.List className="tabs" aria-label={label} activateOnFocus>
        {tabs.map((tab) => (
          <Base.Tab key={tab.value} className="tab" value={tab.value} disabled={tab.disabled}>
            {tab.label}
          </Base.Tab>
        ))}
      </Base.List>
      <Base.Panel value={value}>{children}</Base.Panel>
    </Base.Root>
  );
}
