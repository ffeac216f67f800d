/*
 * Draws a card that is one single button, so a click anywhere on it opens the area. The icon and
 * the `more` line are optional, and an empty `more` is left out like a missing one.
 */
import type { LucideIcon } from "lucide-react";

interface FamilyCardProps {
  title: string;
  icon?: LucideIcon;
  line: string;
  more?: string;
  onOpen(): void;
}

/** Leads to an area of the household, and tells what there is. */
export function FamilyCard({ title, icon: Icon, line, more, onOpen }: FamilyCardProps) {
  // `icon` is renamed to `Icon` because JSX takes a lower-case tag for an HTML element.
  return (
    <button type="button" className="card flex flex-col items-start gap-1 p-4" onClick={onOpen}>
      <span className="flex w-full items-center gap-2">
        <strong className="strong wrap-anywhere">{title}</strong>
        {Icon && <Icon className="icon ml-auto text-dim" />}
      </span>
      <span className="soft">{line}</span>
      {more && <span className="small quiet wrap-anywhere">{more}</span>}
    </button>
  );
}
