/*
 * Decides what the hub shows under its header, as a plain object whose `kind` the rendering
 * components switch on. hubPane first settles the sections that need no record model, then the
 * case of having none, and only then gathers the facts about the model and puts them to the rules
 * in order. A rule that doesn't apply, or lacks what it needs, passes the place on, and the
 * overview takes what is left.
 */
import { familyTravelExperience, isFamilyWorkspace } from "@renderer/content/family-workspace";
import type { ContentNavigationTarget, ContentSection } from "@renderer/navigation/navigation-target";
import type { ZolReference } from "@shared/content/workspace-references";
import type { TextKey } from "@shared/i18n/translate";
import type { LibraryQuery } from "@shared/records/travel-library";
import { belongsToModel, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";

/** What every part of the hub works with. */
export interface HubProps {
  workspaceId: string;
  name: string;
  /**
   * WorkspaceView binds this to the workspace shown, so a caller names just the section. Nothing
   * comes back to wait for.
   */
  open(section: ContentSection): void;
}

/** What the hub shows under its header. */
export type HubPane =
  | { kind: "content"; mode: "pages" | "files" | "explorer" }
  | { kind: "settings" }
  | { kind: "loading" }
  | { kind: "landing" }
  | PaneWithModel;

/** Those that need the record model. */
export type PaneWithModel =
  | { kind: "unavailable" | "family-home" | "family-work" | "work" | "overview" }
  | { kind: "family-area"; section: ContentSection }
  | { kind: "library"; library: LibraryQuery }
  | { kind: "record" | "destination" | "family-trip"; reference: ZolReference }
  | { kind: "collection"; entity: ZolEntity; intro: TextKey };

type Place = Pick<ContentNavigationTarget, "section" | "entityKey" | "record" | "library">;

/** Answers nothing when the place is another rule's. */
type Rule = (place: Place, model: ModelFacts) => PaneWithModel | undefined | false;

/**
 * Gathered once per call of hubPane. An optional entity that is missing makes its rule pass.
 */
interface ModelFacts {
  model: ZolModel;
  isFamily: boolean;
  client?: ZolEntity;
  trip?: ZolEntity;
  familyTrip?: ZolEntity;
}

/** The first rule that answers decides. */
const RULES: Rule[] = [
  ({ section, library }, { model }) =>
    section === "library" &&
    library &&
    (model.placeLibrary && belongsToModel(model, library.reference)
      ? { kind: "library", library }
      : { kind: "unavailable" }),
  ({ section, record }, facts) => section === "record" && record && recordPane(record, facts),
  ({ section, entityKey }, { model }) => {
    // A key that the model doesn't have finds nothing, no later rule takes a collection, and the
    // place ends at the overview.
    const entity = section === "collection" && model.entities.find(({ key }) => key === entityKey);
    return entity && { kind: "collection", entity, intro: "changes.records" };
  },
  ({ section }, { client }) =>
    section === "clients" &&
    client && { kind: "collection", entity: client, intro: "workspaceHub.clientsIntro" },
  ({ section }, { trip, familyTrip }) => {
    // The trip entity of a travel workspace goes before that of a family; with neither, the rule
    // passes.
    const entity = section === "trips" && (trip ?? familyTrip);
    return entity && { kind: "collection", entity, intro: "workspaceHub.tripsIntro" };
  },
  ({ section }, { isFamily }) => isFamily && section === "home" && { kind: "family-home" },
  ({ section }, { isFamily }) =>
    isFamily && section.startsWith("family-") && { kind: "family-area", section },
  ({ section }, { isFamily }) => isFamily && section === "work" && { kind: "family-work" },
  ({ section }) => section === "work" && { kind: "work" },
];

function recordPane(reference: ZolReference, { model, familyTrip }: ModelFacts): PaneWithModel {
  // This check comes first: a reference that isn't of this model must not be matched by its entity
  // key alone.
  if (!belongsToModel(model, reference)) return { kind: "unavailable" };
  // Without a family trip entity the right side is `undefined`, which no reference equals.
  if (reference.entity === familyTrip?.key) return { kind: "family-trip", reference };
  return { kind: reference.entity === "place" ? "destination" : "record", reference };
}

function factsOf(model: ZolModel): ModelFacts {
  const experience = workspaceExperience(model);
  // Spreading `false` adds nothing, so `client` and `trip` are simply absent unless the experience
  // is a travel one.
  return {
    model,
    isFamily: isFamilyWorkspace(model),
    familyTrip: familyTravelExperience(model)?.trip,
    ...(experience.kind === "travel" && { client: experience.client, trip: experience.trip }),
  };
}

/** Pages, files and settings need no model, and so never wait for one. */
export function hubPane(place: Place, model: ZolModel | null, loading: boolean): HubPane {
  const { section } = place;
  if (section === "pages" || section === "files" || section === "explorer")
    return { kind: "content", mode: section };
  if (section === "settings") return { kind: "settings" };
  // WorkspaceView passes `loading` as true only before any error is known. A first read that fails
  // with "offline" therefore gives the landing, not an endless wait.
  if (!model) return { kind: loading ? "loading" : "landing" };
  const facts = factsOf(model);
  // Order matters where two rules fit: "work" in a family workspace has to meet the family rule
  // before the general one.
  for (const rule of RULES) {
    const pane = rule(place, facts);
    if (pane) return pane;
  }
  // Home of a workspace that isn't a family's ends here as well, since no rule claims it.
  return { kind: "overview" };
}
