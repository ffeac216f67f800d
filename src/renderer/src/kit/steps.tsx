import { Check } from "lucide-react";
import type { ReactNode } from "react";
import "./steps.css";

interface StepsProps {
  label: string;
  steps: readonly { name: string; note?: string; done?: boolean }[];
  /** The index of the step the user is at; those before it have a tick. */
  current?: number;
}

/** Where the user is in a flow. Without `current`, the legs of a route, or steps that say themselves if they are done. */
export function Steps({ label, steps, current = -1 }: StepsProps) {
  return (
    <ol className="steps" aria-label={label}>
      {steps.map(({ name, note, done }, index) => (
        <li key={index} aria-current={index === current ? "step" : undefined}>
          <StepMark>{(done ?? index < current) ? <Check className="icon tiny" /> : index + 1}</StepMark>
          {name}
          {note && <span className="small quiet">{note}</span>}
        </li>
      ))}
    </ol>
  );
}

/** The place of something in an order, beside its name. */
export function StepMark({ children }: { children: ReactNode }) {
  return (
    <span className="step" aria-hidden>
      {children}
    </span>
  );
}
