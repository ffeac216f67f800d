/*
 * Turns the code of a failed schema action into a translated notice. Several codes share one text,
 * and a code that is not known here falls back to a general one.
 */
import { Notice } from "@renderer/kit/notice";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";

const TEXTS = new Map<string, TextKey>([
  ["schema-version-changed", "schema.errors.changed"],
  ["schema-draft-changed", "schema.errors.changed"],
  ["schema-data-changed", "schema.errors.changed"],
  ["request-conflict", "schema.errors.changed"],
  ["schema-source-changed", "schema.errors.source"],
  ["access-denied", "schema.errors.access"],
  ["disconnected", "schema.errors.access"],
  ["invalid-backfill", "schema.errors.backfill"],
  ["unsupported", "schema.errors.unsupported"],
  ["schema-storage-conflict", "schema.errors.storage"],
]);

/**
 * The prefix is tested before the map, so an entry in `TEXTS` whose key begins with `backfill-`
 * would never be reached. `invalid-backfill` doesn't begin that way and needs its entry.
 */
function errorText(code: string): TextKey {
  if (code.startsWith("backfill-")) return "schema.errors.backfill";
  return TEXTS.get(code) ?? "schema.errors.unavailable";
}

/** What the code of a failed schema action means to the user. */
export function SchemaError({ code }: { code: string }) {
  const { t } = useTranslation();
  return <Notice variant="bad">{t(errorText(code))}</Notice>;
}
