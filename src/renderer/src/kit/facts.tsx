import type { ComponentProps, ReactNode } from "react";
import { cx } from "./class-names";
import "./facts.css";

interface FactsProps extends ComponentProps<"dl"> {
  /** "report" has room for long labels, "stacked" puts them above, "across" makes a line of figures. */
  variant?: "report" | "stacked" | "across";
}

/** Labels with their values: `<Facts><Fact label="Version">0.9</Fact></Facts>` */
export function Facts({ variant, className, ...rest }: FactsProps) {
  return <dl className={cx("facts", variant, className)} {...rest} />;
}

export function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}
