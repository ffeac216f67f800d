import { ChevronDown, ChevronRight } from "lucide-react";
import type { CSSProperties } from "react";
import { cx } from "./class-names";
import { Row, type RowProps } from "./row";
import "./tree-row.css";

interface TreeRowProps extends Omit<RowProps, "lead"> {
  /** 0 at the top. */
  depth: number;
  /** Leave out for a leaf. */
  expanded?: boolean;
}

export function TreeRow({ depth, expanded, className, style, ...row }: TreeRowProps) {
  const Chevron = expanded ? ChevronDown : ChevronRight;
  return (
    <Row
      className={cx("tree-row", className)}
      style={{ "--depth": depth, ...style } as CSSProperties}
      aria-expanded={expanded}
      lead={expanded !== undefined && <Chevron className="icon tiny" />}
      {...row}
    />
  );
}
