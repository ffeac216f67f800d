/*
 * Decides which widgets the page of a trip, client or person shows and in which order. `layoutOf`
 * builds a lookup for one kind of record from a built-in layout and a validator, and `ofPage`
 * wraps it so that it takes a page instead of a reference. A lookup answers null whenever the
 * special layout doesn't apply, and callers must expect that.
 */
import type { ContentPage } from "@shared/content/types";
import type { ZolReference } from "@shared/content/workspace-references";
import {
  type ClientPagePresentation,
  type PagePresentation,
  type PersonPagePresentation,
  type TripPagePresentation,
  validClientPagePresentation,
  validPersonPagePresentation,
  validTripPagePresentation,
} from "./page-presentations";
import { belongsToModel, pageTemplateOf, type RecordPageKind, recordPageKind } from "./workspace-experience";
import type { ZolModel } from "./zol-model";

/**
 * Builds a new object on each call, so a caller that changes its layout doesn't touch another's. A
 * kind added to `TRIP_PAGE_WIDGETS` shows by default only when it is listed here as well.
 */
export const defaultTripPagePresentation = (): TripPagePresentation => ({
  format: "trip-page/1",
  cover: "landscape",
  widgets: [
    { kind: "cover", span: "full" },
    { kind: "route", span: "full" },
    { kind: "itinerary", span: "main" },
    { kind: "bookings", span: "aside" },
    { kind: "brief", span: "main" },
    { kind: "people", span: "aside" },
    { kind: "documents", span: "main" },
    { kind: "commercial", span: "aside" },
  ],
});

export const defaultClientPagePresentation = (): ClientPagePresentation => ({
  format: "client-page/1",
  widgets: [
    { kind: "identity", span: "full" },
    { kind: "trips", span: "main" },
    { kind: "people", span: "aside" },
    { kind: "preferences", span: "main" },
    { kind: "contact", span: "aside" },
    { kind: "notes", span: "full" },
  ],
});

export const defaultPersonPagePresentation = (): PersonPagePresentation => ({
  format: "person-page/1",
  widgets: [
    { kind: "identity", span: "full" },
    { kind: "relationships", span: "aside" },
    { kind: "trips", span: "main" },
    { kind: "brief", span: "main" },
    { kind: "contact", span: "aside" },
    { kind: "notes", span: "full" },
  ],
});

type Page = Pick<ContentPage, "isTemplate" | "recordBinding">;
type Model = ZolModel | null | undefined;

/** One kind of record page: its built-in layout, and the check of a blueprint's own. */
function layoutOf<Presentation extends PagePresentation>(
  kind: RecordPageKind,
  builtIn: () => Presentation,
  isValid: (value: unknown) => value is Presentation,
) {
  return (model: Model, reference: ZolReference): Presentation | null => {
    // A record of another model or another kind gets null, so the three lookups can be asked about
    // any reference.
    if (!model || !belongsToModel(model, reference) || recordPageKind(model, reference.entity) !== kind)
      return null;
    const template = pageTemplateOf(model, reference.entity);
    // With a blueprint, an entity that has no template gets null and not the built-in layout. The
    // built-in one is for models without a blueprint and for templates that bring no presentation.
    if (model.blueprint && !template) return null;
    const presentation = template?.presentation ?? builtIn();
    // The built-in layout takes the same check as a blueprint's own. An empty widget list is valid
    // by the schema but would leave a blank page, so it becomes null here.
    return isValid(presentation) && presentation.widgets.length > 0 ? presentation : null;
  };
}

/**
 * Templates and pages without a bound record have no record to lay out, so they get null before
 * the model is looked at.
 */
const ofPage =
  <Presentation>(layout: (model: Model, reference: ZolReference) => Presentation | null) =>
  (model: Model, { isTemplate, recordBinding }: Page) =>
    isTemplate || !recordBinding ? null : layout(model, recordBinding);

/** For a person who may have no page. */
export const personProfilePresentation = layoutOf(
  "person",
  defaultPersonPagePresentation,
  validPersonPagePresentation,
);

/** How the page of a record is laid out; null for a page that is like any other. */
export const tripPagePresentation = ofPage(
  layoutOf("trip", defaultTripPagePresentation, validTripPagePresentation),
);
export const clientPagePresentation = ofPage(
  layoutOf("client", defaultClientPagePresentation, validClientPagePresentation),
);
/**
 * Shares its lookup with `personProfilePresentation`, so a person looks the same with and without
 * a page.
 */
export const personPagePresentation = ofPage(personProfilePresentation);
