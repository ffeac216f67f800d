import { linkedTitle } from "@shared/content/readable-title";
import { daySpanText } from "@shared/util/day-text";
import type { ZolEntity } from "./zol-model";
import type { ZolRecord } from "./zol-record";

const TELLING_FIELDS = ["city", "parent_id", "kind", "email"];
const MAX_PARTS = 3;

/** What tells a record from others with the same name. */
export function recordContext({ values, references }: ZolRecord, entity: ZolEntity | undefined): string {
  if (!entity) return "";
  const { fields, profile, titleField } = entity;
  const keys = new Set([...(profile?.metaFields ?? []), ...TELLING_FIELDS]);
  return [...keys]
    .filter((key) => key !== titleField && Object.hasOwn(fields, key))
    .map((key) => {
      const value = Object.hasOwn(values, key) ? values[key] : undefined;
      const option = fields[key]?.options?.find((each) => each.key === value);
      const linked = Object.hasOwn(references, key) ? references[key] : undefined;
      return (linked && linkedTitle(linked)) ?? option?.label ?? (typeof value === "string" ? value : "");
    })
    .filter(Boolean)
    .slice(0, MAX_PARTS)
    .join(" · ");
}

/** When it takes place: trips of one client to the same place in the same month are called alike. */
export function recordDays({ values }: ZolRecord, language: string): string {
  const [start, end] = ["start_date", "end_date"].map((key) => String(values[key] ?? ""));
  return daySpanText(start, end, language);
}
