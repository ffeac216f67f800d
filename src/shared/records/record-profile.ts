/*
 * Works out which fields of a record are shown when it appears as a profile, whether a page is
 * shown that way, and which linked person a joining record is about. A declaration is chosen first
 * and then cut down to fields that the entity really has. The page check asks for that same
 * result, and goes by the page's travel role when the model or the record binding is missing.
 * Nothing is kept between calls.
 */
import { pageLayout } from "@shared/content/page-layout";
import { isProfileRole, travelRole } from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";
import { belongsToModel, recordPageKind, workspaceExperience } from "./workspace-experience";
import type { ZolEntity, ZolModel } from "./zol-model";
import type { ZolRecord } from "./zol-record";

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

/**
 * The first source that applies wins outright and nothing is merged: the ready blueprint, then the
 * entity's own profile, then defaults by page kind. The defaults may name fields that the entity
 * lacks, since the caller filters them.
 */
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
  // Unknown keys, the title and repeats go before the cut, so they use up none of the eight
  // places: with the title field "name", the keys "name", "city", "city" leave just "city".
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
    // A profile whose lists came out empty still counts, as only its presence is tested.
    return isReady && !!entity && belongsToModel(model, recordBinding) && !!recordProfile(model, entity);
  }
  const role = travelRole(page);
  return role !== null && isProfileRole(role);
}

/** The person that a record is about which joins one to a client or to a trip. */
export function relationshipProfile(
  model: ZolModel,
  { reference, references }: Pick<ZolRecord, "reference" | "references">,
): ZolRecord["references"][string] | undefined {
  const experience = workspaceExperience(model);
  if (experience.kind !== "travel" || !experience.person) return undefined;
  const { person, clientPeople, tripPeople } = experience;
  const fields = model.entities.find(({ key }) => key === reference.entity)?.fields;
  // A missing clientPeople or tripPeople puts undefined in the list, which no entity key equals.
  if (!fields || ![clientPeople?.entity, tripPeople?.entity].includes(reference.entity)) return undefined;
  const namesPerson = (key: string) =>
    Object.hasOwn(fields, key) && fields[key]?.type === "ref" && fields[key].entity === person.key;
  // The field's declared target and the linked record must both be of the person entity; the first
  // match in the order of the references wins.
  return Object.entries(references).find(
    ([key, linked]) =>
      namesPerson(key) && linked.reference.entity === person.key && belongsToModel(model, linked.reference),
  )?.[1];
}
