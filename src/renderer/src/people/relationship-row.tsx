import { Badge } from "@renderer/kit/badge";
import { cx } from "@renderer/kit/class-names";
import { Disclosure } from "@renderer/kit/disclosure";
import { Item } from "@renderer/kit/item";
import type { ReactNode } from "react";

interface RelationshipRowProps {
  lead?: ReactNode;
  /** The name of whom or what the relationship leads to. */
  title: string;
  onOpen?(): void;
  role?: string;
  /** What can be read at once. */
  children?: ReactNode;
  detailsTitle: string;
  details: ReactNode;
}

/** One relationship in a list, with what can be done about it in a disclosure. */
export function RelationshipRow({
  lead,
  title,
  onOpen,
  role,
  children,
  detailsTitle,
  details,
}: RelationshipRowProps) {
  return (
    <li>
      <Item as="div" lead={lead} title={title} onOpen={onOpen} beside={role && <Badge>{role}</Badge>}>
        {children}
      </Item>
      <Disclosure variant="slight" title={detailsTitle} className={cx("-mt-1", lead ? "ml-12" : "ml-2")}>
        <div className="grid grid-cols-[minmax(0,1fr)] gap-3 pt-1 pb-2">{details}</div>
      </Disclosure>
    </li>
  );
}
