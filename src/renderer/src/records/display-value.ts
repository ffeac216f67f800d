import type { ZolEntity } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** A field's value as people read it: the title of the record it points to, the label of an option, or its text. */
export function displayValue(
  { values, references }: Pick<ZolRecord, "values" | "references">,
  { fields }: ZolEntity,
  fieldKey: string,
): string {
  if (!Object.hasOwn(fields, fieldKey)) return "";
  const title = Object.hasOwn(references, fieldKey) && references[fieldKey]?.title;
  if (title) return title;
  const value = Object.hasOwn(values, fieldKey) ? values[fieldKey] : undefined;
  const option = fields[fieldKey]?.options?.find(({ key }) => key === value);
  return option?.label ?? String(value ?? "");
}
