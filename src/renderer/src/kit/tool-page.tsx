import type { LucideIcon } from "lucide-react";
import { type ComponentProps, type ReactNode, useId } from "react";
import { cx } from "./class-names";
import "./tool-page.css";

/** A panel that fills the main pane: it scrolls, and holds its children in one column. `ref` is the scroller. */
export function ToolPage({ className, children, ...scroller }: ComponentProps<"div">) {
  return (
    <div
      className="scroll min-h-0 flex-1 -outline-offset-2 [scrollbar-gutter:stable_both-edges]"
      {...scroller}
    >
      <div className={cx("column tool-page", className)}>{children}</div>
    </div>
  );
}

interface HeadProps {
  icon?: LucideIcon;
  title: string;
  className?: string;
  /** Counts and controls; the first one with the class "end" starts the right side. */
  children?: ReactNode;
}

export function ToolHead({ icon: Icon, title, className, children }: HeadProps) {
  return (
    <header className={cx("tool-head", className)}>
      {Icon && <Icon className="icon large" />}
      <h1 className="title">{title}</h1>
      {children}
    </header>
  );
}

interface SectionProps extends ComponentProps<"section"> {
  icon?: LucideIcon;
  title: string;
  /** For screen readers only, where it would repeat the page's title. */
  hideTitle?: boolean;
  /** Beside the title; the first one with the class "end" starts the right side. */
  extra?: ReactNode;
  hint?: ReactNode;
}

/** A titled part of a tool page or of the settings. */
export function Section({ icon: Icon, title, hideTitle, extra, hint, children, ...rest }: SectionProps) {
  const titleId = useId();
  return (
    <section aria-labelledby={titleId} {...rest}>
      <div className={hideTitle ? "sr" : "lineup section-head"}>
        {Icon && <Icon className="icon" />}
        <h2 id={titleId}>{title}</h2>
        {extra}
      </div>
      {hint && <p className="small quiet mb-2">{hint}</p>}
      {children}
    </section>
  );
}
