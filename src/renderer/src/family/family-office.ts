import { familySection } from "@renderer/content/family-sections";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import { valueText } from "@renderer/records/display-value";
import type { TextKey } from "@shared/i18n/translate";
import { collectionEntity } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

/** The entity whose records the area lists; not every model has one for each. */
export function familyAreaEntity(model: ZolModel, section: ContentSection): ZolEntity | undefined {
  for (const key of familySection(section)?.entityKeys ?? []) {
    const entity = collectionEntity(model, key);
    if (entity) return entity;
  }
}

/** The day that the model's data was captured, as "2027-06-12". */
export function snapshotLabel({ snapshot, writer }: ZolModel): string | undefined {
  const stamp = snapshot?.capturedAt ?? writer?.sourceCapturedAt ?? "";
  return /^\d{8}/.test(stamp) ? stamp.replace(/^(....)(..)(..).*/, "$1-$2-$3") : undefined;
}

export function connectionLabel({ snapshot, writer }: ZolModel): TextKey {
  if (writer?.writable) return "familyOffice.live";
  return snapshot || writer ? "familyOffice.readOnly" : "familyOffice.notAvailable";
}

/** The first that is not over before the day begins. */
export const upcomingEvent = (events: ZolRecord[], today: string): ZolRecord | undefined =>
  events.find((event) => (valueText(event, "ends_before") || valueText(event, "starts_on")) > today);
