import { linkedTitle } from "@shared/content/readable-title";
import type { ZolEntity, ZolField } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** What stands in the place of a value that is missing. */
export const NO_VALUE = "—";

type RecordValues = Pick<ZolRecord, "values" | "references">;

/** The member of that name, unless it is inherited: the names come from the service. */
export function own<Value>(members: Record<string, Value>, key: string): Value | undefined {
  return Object.hasOwn(members, key) ? members[key] : undefined;
}

/** The title of the record that it points to, the label of an option, or the value's text. */
export function valueText(record: RecordValues, key: string, field?: ZolField): string {
  const linked = own(record.references, key);
  if (linked?.title) return linkedTitle(linked);
  const value = own(record.values, key);
  const option = field?.options?.find((each) => each.key === value);
  if (option) return option.label;
  return value !== null && typeof value === "object" ? JSON.stringify(value) : String(value ?? "");
}

/** A field's value as people read it; nothing for a field that the entity doesn't have. */
export function displayValue(record: RecordValues, { fields }: ZolEntity, fieldKey: string): string {
  const field = own(fields, fieldKey);
  return field ? valueText(record, fieldKey, field) : "";
}
