/*
 * Gives an item's kind an icon and a label, both from one table so that they stay in step. A kind
 * that is absent or not in the table gets the calendar and the general label, so it still shows.
 */
import type { TextKey } from "@shared/i18n/translate";
import { Calendar, Car, Hotel, type LucideIcon, MapPin, Utensils } from "lucide-react";
import { useTranslation } from "react-i18next";

/**
 * The key type admits null and undefined so that an absent kind can be looked up without a check.
 */
const KINDS = new Map<string | null | undefined, { icon: LucideIcon; label: TextKey }>([
  ["lodging", { icon: Hotel, label: "tripWizard.hotel" }],
  ["dining", { icon: Utensils, label: "tripWizard.dining" }],
  ["experience", { icon: MapPin, label: "tripWizard.experience" }],
  ["transport", { icon: Car, label: "tripWizard.transport" }],
]);

export const tripItemIcon = (kind?: string | null): LucideIcon => KINDS.get(kind)?.icon ?? Calendar;

/** What kind of item it is. */
export function TripItemTypeIcon({ kind }: { kind?: string | null }) {
  const { t } = useTranslation();
  const Icon = tripItemIcon(kind);
  // The icon itself is hidden from screen readers, so this label is what they read.
  const label = t(KINDS.get(kind)?.label ?? "tripOps.arrangement");
  return (
    <span role="img" className="shrink-0 text-dim" aria-label={label} data-tooltip={label}>
      <Icon className="icon" size={17} aria-hidden />
    </span>
  );
}
