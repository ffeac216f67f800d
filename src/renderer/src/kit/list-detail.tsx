import type { CSSProperties, ReactNode } from "react";
import { cx } from "./class-names";
import "./list-detail.css";

interface ListDetailProps {
  /** A head or a search field, then an element with the class "scroll". Without one, what is open has all the room. */
  list?: ReactNode;
  /** Names the list as a region. */
  label?: string;
  listWidth?: string;
  /** One at a time where the pane is narrow; the detail then needs a way back. */
  swap?: boolean;
  /** One at a time, whatever the width. The list stays where it was scrolled to. */
  single?: boolean;
  /** An `EmptyState`, while nothing is open. */
  placeholder?: ReactNode;
  /** What is open brings its own `Page`. */
  bare?: boolean;
  /** What is open. */
  children?: ReactNode;
}

/** A list beside what it opens. It fills a `Page` of the variant "fill", or a large `LongDialog`. */
export function ListDetail({
  list,
  label,
  listWidth,
  swap,
  single,
  placeholder,
  bare,
  children,
}: ListDetailProps) {
  const List = label ? "aside" : "div";
  return (
    <div
      className={cx("list-detail", swap && "swap", single && "single")}
      style={{ "--list": listWidth } as CSSProperties}
    >
      {list && (
        <List className="list" aria-label={label}>
          {list}
        </List>
      )}
      {bare || !children ? (children ?? placeholder) : <div className="detail scroll">{children}</div>}
    </div>
  );
}
