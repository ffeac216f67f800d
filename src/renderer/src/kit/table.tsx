import { ChevronRight } from "lucide-react";
import type { ComponentProps, MouseEvent, ReactNode } from "react";
import { cx } from "./class-names";
import "./table.css";

interface TableProps extends ComponentProps<"table"> {
  label: string;
  /** "reflows" has no column heads, and folds its rows when narrow. "change" is field, before and after. */
  variant?: "reflows" | "change";
}

/**
 * Takes a plain `<thead>` and `<tbody>`; too wide, it scrolls in its frame. A cell may have the class "number",
 * "day" or "acts" (the buttons at the end), and an "amount" inside a sentence keeps a column of its own.
 */
export function Table({ label, variant, className, ...rest }: TableProps) {
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
    <section className={cx("table-frame", className)} aria-label={label} tabIndex={0}>
      <table className={cx("data-table", variant)} aria-label={label} {...rest} />
    </section>
  );
}

interface TableRowProps {
  name: string;
  /** A quiet second line under the name. */
  line?: ReactNode;
  /** The name is its button; the pointer may press anywhere in the row. */
  onOpen?(event: MouseEvent): void;
  current?: boolean;
  /** The cells after the name. */
  children?: ReactNode;
}

export function TableRow({ name, line, onOpen, current, children }: TableRowProps) {
  function openFromRow(event: MouseEvent) {
    const { target, currentTarget: row } = event;
    // React also passes on the clicks in a cell's menu or dialog, which lie outside the row.
    if (!(target instanceof Element) || !row.contains(target)) return;
    const selection = getSelection();
    const selectedText = selection?.isCollapsed === false && row.contains(selection.anchorNode);
    if (!selectedText && !target.closest("a, button, input, select, textarea, label, summary"))
      onOpen?.(event);
  }

  return (
    <tr className={onOpen && "opens"} aria-current={current || undefined} onClick={onOpen && openFromRow}>
      <th scope="row">
        {onOpen ? (
          <button type="button" className="name-link" onClick={onOpen}>
            {name}
            <ChevronRight className="icon tiny" />
          </button>
        ) : (
          name
        )}
        {line && <span className="small">{line}</span>}
      </th>
      {children}
    </tr>
  );
}
