import { daySpanText } from "@shared/util/day-text";
import type { Relationship } from "./people-groups";

const dayOf = (value: unknown) =>
  typeof value === "string" && /^\d{4}-\d{2}-\d{2}$/.test(value) ? value : null;

/** When a person is involved, as far as whole days are known. */
export const relationshipDates = ({ values }: Pick<Relationship, "values">, language: string): string =>
  daySpanText(dayOf(values.start_date), dayOf(values.end_date), language, { collapse: true });
