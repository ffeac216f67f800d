import { Calendar, type LucideIcon } from "lucide-react";

export const tripItemIcon = (_kind?: string | null): LucideIcon => Calendar;

export function TripItemTypeIcon(_: { kind?: string | null }) {
  return null;
}
