import { ChevronRight } from "lucide-react";
import { type ReactNode, useState } from "react";
import { cx } from "./class-names";
import "./disclosure.css";

interface DisclosureProps {
  title: ReactNode;
  count?: number;
  /** Without one, a line parts it from what is above. "slight" is small and quiet. */
  variant?: "plain" | "slight";
  defaultOpen?: boolean;
  className?: string;
  children: ReactNode;
}

/** What is not needed at first. Its content is drawn when it first opens, and then keeps what was typed. */
export function Disclosure({
  title,
  count,
  variant,
  defaultOpen = false,
  className,
  children,
}: DisclosureProps) {
  const [initiallyOpen] = useState(defaultOpen);
  const [drawn, setDrawn] = useState(defaultOpen);
  return (
    <details
      className={cx("disclosure", variant, className)}
      open={initiallyOpen}
      onToggle={() => setDrawn(true)}
    >
      <summary>
        <ChevronRight className="icon tiny" />
        {title}
        {count !== undefined && <span className="quiet">{count}</span>}
      </summary>
      {drawn && children}
    </details>
  );
}
