/*
 * Turns the history of a verified blueprint version into lines of text, joining source label,
 * company version, kind of event and day. An unknown version or an absent history gives an empty
 * list.
 */
import type { BlueprintEvent, BlueprintVersion, ModelSource } from "@shared/hosted/blueprint-version";
import { isKnownVersion, verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import type { TextKey, Translate } from "@shared/i18n/translate";

/**
 * The Record type makes a new kind of event fail to compile until it has a text here.
 */
const KIND_TEXTS: Record<BlueprintEvent["kind"], TextKey> = {
  installation: "blueprint.eventInstalled",
  model: "blueprint.eventModelChange",
  blueprint: "blueprint.eventCustomization",
  "source-upgrade": "blueprint.eventSourceUpgrade",
};

/** One line for each event, the oldest first. */
export function blueprintVersionHistoryRows(
  reported: BlueprintVersion | undefined,
  t: Translate,
  modelSource: ModelSource | undefined,
  locale = "en-US",
): string[] {
  const version = verifiedBlueprintVersion(reported, modelSource);
  if (!isKnownVersion(version)) return [];
  return (version.history ?? []).map(({ sourceLabel, companyVersion, kind, at }) =>
    [
      sourceLabel,
      t("blueprint.company", { version: companyVersion }),
      t(KIND_TEXTS[kind]),
      dayOf(at, locale),
    ].join(" · "),
  );
}

/**
 * Formatted in UTC, so an event at 23:30 UTC has the same day for every user. Text that cannot be
 * read as a date is cut to ten characters.
 */
function dayOf(at: string, locale: string): string {
  const date = new Date(at);
  if (Number.isNaN(date.getTime())) return at.slice(0, 10);
  return date.toLocaleDateString(locale, {
    month: "short",
    day: "numeric",
    year: "numeric",
    timeZone: "UTC",
  });
}
