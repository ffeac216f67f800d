import type { CSSProperties, ReactNode } from "react";
import { cx } from "./class-names";
import "./list-detail.css";

interface ListDetailProps {
  /** A head or a search field, then an element with the class "scroll". */
  list: ReactNode;
  listWidth?: string;
  /** One at a time where the pane is narrow; the detail then needs a way back. */
  swap?: boolean;
  /** An `EmptyState`, while nothing is open. */
  placeholder?: ReactNode;
  /** What is open. */
  children?: ReactNode;
}

/** A list beside what it opens. It fills a `Page` of the variant "fill", or a large `LongDialog`. */
export function ListDetail({ list, listWidth, swap, placeholder, children }: ListDetailProps) {
  return (
    <div className={cx("list-detail", swap && "swap")} style={{ "--list": listWidth } as CSSProperties}>
      <div className="list">{list}</div>
      {children ? <div className="detail scroll">{children}</div> : placeholder}
    </div>
  );
}
