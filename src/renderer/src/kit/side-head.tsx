import type { ReactNode } from "react";
import { cx } from "./class-names";
import "./side-head.css";

interface SideHeadProps {
  /** Before the title: a way back, an icon or a state. */
  lead?: ReactNode;
  title: ReactNode;
  /** Quiet words after the title; they give way first. */
  note?: string;
  className?: string;
  /** Badges and short buttons; the first one with the class "end" starts the right side. */
  children?: ReactNode;
}

/** The first line of a side panel, or of any panel smaller than the main pane. */
export function SideHead({ lead, title, note, className, children }: SideHeadProps) {
  return (
    <header className={cx("side-head", className)}>
      {lead}
      <h2 className={cx("strong cut", note && "max-w-2/3 shrink-0")}>{title}</h2>
      {note && <span className="small quiet cut">{note}</span>}
      {children}
    </header>
  );
}
