import { ChevronRight } from "lucide-react";
import {
  createContext,
  type FormEvent,
  type MouseEvent,
  type ReactNode,
  type SyntheticEvent,
  useContext,
  useState,
} from "react";
import { cx } from "./class-names";
import "./disclosure.css";

interface DisclosureProps {
  title: ReactNode;
  count?: number;
  /** Quiet words after the title. */
  note?: string;
  /** Without one, a line parts it from what is above. "slight" is small and quiet. */
  variant?: "plain" | "slight";
  defaultOpen?: boolean;
  /** Given, the owner holds the state, and `onToggle` asks for another. */
  open?: boolean;
  /** Names it among those that the hub opens again when the user comes back. */
  rememberAs?: string;
  onToggle?(open: boolean): void;
  className?: string;
  children: ReactNode;
}

/** Whether the user is led to a place that may lie inside a closed disclosure with a `rememberAs`. */
export const DrawsClosedContext = createContext(true);

/** What is not needed at first. Its content is drawn when it first opens, and then keeps what was typed. */
export function Disclosure({
  title,
  count,
  note,
  variant,
  defaultOpen = false,
  open,
  rememberAs,
  onToggle,
  className,
  children,
}: DisclosureProps) {
  const [initiallyOpen] = useState(defaultOpen);
  const [drawn, setDrawn] = useState(defaultOpen);
  // Coming back also restores the scroll position, which needs the full height at once.
  const drawsClosed = useContext(DrawsClosedContext) && rememberAs !== undefined;
  if (drawsClosed && !drawn) setDrawn(true);

  function toggle({ target, currentTarget }: SyntheticEvent<HTMLDetailsElement>) {
    // React also reports the disclosures inside.
    if (target !== currentTarget) return;
    setDrawn(true);
    if (open === undefined) onToggle?.(currentTarget.open);
  }

  function ask(event: MouseEvent) {
    event.preventDefault();
    onToggle?.(!open);
  }

  /** A closed one would hide what keeps the form from being sent. */
  function showInvalid({ currentTarget }: FormEvent<HTMLDetailsElement>) {
    if (open === undefined) currentTarget.open = true;
    else onToggle?.(true);
  }

  return (
    <details
      className={cx("disclosure", variant, className)}
      open={open ?? initiallyOpen}
      data-disclosure-key={rememberAs}
      onToggle={toggle}
      onInvalidCapture={showInvalid}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the browser makes it a button */}
      <summary onClick={open === undefined ? undefined : ask}>
        <ChevronRight className="icon tiny" />
        {title}
        {count !== undefined && <span className="quiet">{count}</span>}
        {note && <span className="small quiet">{note}</span>}
      </summary>
      {(drawn || open) && children}
    </details>
  );
}
