import { pageLayout } from "@shared/content/page-layout";
import { isProfileRole, travelRole } from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";
import { belongsToModel, recordPageKind } from "./workspace-experience";
import type { ZolEntity, ZolModel } from "./zol-model";

const MAX_FIELDS = 8;

/** The fields of a record that is shown as a profile rather than as a list of fields. */
export interface RecordProfile {
  /** The introduction. */
  summaryField?: string;
  /** The line under the name. */
  metaFields: string[];
  detailFields: string[];
}

type Declaration = NonNullable<ZolEntity["profile"]>;

function declarationOf(model: ZolModel, entity: ZolEntity): Declaration | undefined {
  const profiles = model.blueprint?.status === "ready" ? model.blueprint.effective.profiles : {};
  if (Object.hasOwn(profiles, entity.key)) return profiles[entity.key];
  if (entity.profile) return entity.profile;
  const kind = recordPageKind(model, entity.key);
  if (kind === "client")
    return { summaryField: "notes", metaFields: ["kind", "city"], detailFields: ["email"] };
  if (kind === "person") return { summaryField: "notes", metaFields: [], detailFields: ["email", "phone"] };
  return undefined;
}

export function recordProfile(model: ZolModel, entity: ZolEntity): RecordProfile | undefined {
  const declaration = declarationOf(model, entity);
  if (!declaration) return undefined;
  const isShown = (key: string) => key !== entity.titleField && Object.hasOwn(entity.fields, key);
  const shown = (keys: string[]) => [...new Set(keys.filter(isShown))].slice(0, MAX_FIELDS);
  const { summaryField, metaFields, detailFields } = declaration;
  const hasSummary =
    summaryField &&
    isShown(summaryField) &&
    ["text", "textarea"].includes(entity.fields[summaryField]?.type ?? "");
  return {
    ...(hasSummary && { summaryField }),
    metaFields: shown(metaFields),
    detailFields: shown(detailFields),
  };
}

/** Whether the page is a person's or client's own, with the writing first. */
export function isProfilePage(
  model: ZolModel | null | undefined,
  page: Pick<ContentPage, "layout" | "source" | "recordBinding">,
): boolean {
  if (pageLayout(page) !== "document") return false;
  const { recordBinding } = page;
  if (model && recordBinding) {
    const entity = model.entities.find(({ key }) => key === recordBinding.entity);
    const isReady = !model.blueprint || model.blueprint.status === "ready";
    return isReady && !!entity && belongsToModel(model, recordBinding) && !!recordProfile(model, entity);
  }
  const role = travelRole(page);
  return role !== null && isProfileRole(role);
}
