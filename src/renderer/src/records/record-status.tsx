/*
 * Turns the status of a record into a coloured badge. The text comes from the display value, but
 * the colour from the stored one.
 */
import { Badge, type BadgeProps } from "@renderer/kit/badge";
import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { displayValue, own } from "./display-value";

/** Any other status is grey. */
const VARIANTS: Record<string, BadgeProps["variant"]> = {
  booked: "good",
  confirmed: "good",
  completed: "good",
  paid: "good",
  traveling: "tone",
};

interface RecordStatusProps {
  record: ZolRecord;
  entity: ZolEntity;
}

/** Where a record stands; nothing when that isn't said. */
export function RecordStatus({ record, entity }: RecordStatusProps) {
  const label = displayValue(record, entity, "status");
  if (!label) return null;
  // Looked up by the raw value, so `paid` is "good" whatever its label says; a value not in the
  // table passes no variant.
  return <Badge variant={own(VARIANTS, String(own(record.values, "status")))}>{label}</Badge>;
}
