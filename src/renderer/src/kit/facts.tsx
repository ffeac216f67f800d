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

interface FactProps {
  label: string;
  /** A long text, under its label. */
  long?: boolean;
  children: ReactNode;
}

export function Fact({ label, long, children }: FactProps) {
  return (
    <div className={long ? "long" : undefined}>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}
