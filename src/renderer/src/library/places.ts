import { displayValue, own } from "@renderer/records/display-value";
import { travelRole } from "@shared/content/travel-templates";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import { belongsToModel } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";

const isPlace = (reference: ZolReference, model: ZolModel) =>
  reference.entity === "place" && belongsToModel(model, reference);

/** In the order in which they were pinned. */
export const pinnedPlaces = ({ recordPins }: ContentSnapshot, model: ZolModel) =>
  recordPins.filter(({ reference }) => isPlace(reference, model));

/** The pages that hold the workspace's own knowledge of places. */
export function savedGuides({ pages }: ContentSnapshot, model: ZolModel): ContentPage[] {
  const parents = new Set(pages.filter((page) => travelRole(page) === "destinations").map(({ id }) => id));
  return pages.filter(({ trashRootId, recordBinding, parentId }) => {
    if (trashRootId) return false;
    return recordBinding ? isPlace(recordBinding, model) : parentId !== null && parents.has(parentId);
  });
}

/** The notes under the page of the library, and those on its items wherever they lie. */
export const libraryNotes = ({ pages }: ContentSnapshot, model: ZolModel, hubId: string): ContentPage[] =>
  pages.filter(
    ({ id, trashRootId, parentId, libraryBinding }) =>
      !trashRootId &&
      id !== hubId &&
      (parentId === hubId || (libraryBinding && belongsToModel(model, libraryBinding.anchor))),
  );

/** Where the place lies: its path, or else its region and country. */
export function locationLine(record: ZolRecord, place: ZolEntity): string {
  const parts = ["location_path", "region", "country"].map((key) => displayValue(record, place, key));
  const told = [...new Set(parts.filter(Boolean))];
  return own(record.values, "location_path") ? (told[0] ?? "") : told.join(" · ");
}
