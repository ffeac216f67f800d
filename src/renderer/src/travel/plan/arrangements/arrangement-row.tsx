/*
 * Lays out one itinerary entry as a list item: time, type icon, title with badge, further content
 * and actions.
 */
import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { TripItemTypeIcon } from "./trip-item-type-icon";

/**
 * The `title` of a list item is a plain string attribute, so it is left out to make room for a
 * node. Other attributes are spread last, which means that a `className` passed in replaces the
 * row's own.
 */
interface ArrangementRowProps extends Omit<ComponentProps<"li">, "title"> {
  /**
   * Null, missing or empty shows as unknown.
   */
  time?: string | null;
  kind?: string | null;
  /** The kind decides what the time is that of. */
  timeLabel: string;
  title: ReactNode;
  badge?: ReactNode;
  actions?: ReactNode;
}

/** One line of the itinerary. */
export function ArrangementRow({
  time,
  kind,
  timeLabel,
  title,
  badge,
  actions,
  children,
  ...rest
}: ArrangementRowProps) {
  const { t } = useTranslation();
  return (
    <li className="item items-start" {...rest}>
      <span className="figures w-20 shrink-0 whitespace-normal soft" data-tooltip={timeLabel}>
        {time || t("tripOps.timeUnknown")}
      </span>
      <TripItemTypeIcon kind={kind} />
      <div className="text gap-1">
        <div className="lineup wraps">
          {title}
          {badge}
        </div>
        {children}
      </div>
      {actions && <div className="lineup close -my-1.5 shrink-0">{actions}</div>}
    </li>
  );
}
