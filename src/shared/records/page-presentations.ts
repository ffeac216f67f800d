/*
 * Defines which widgets the page of a person, trip or client may hold and checks a stored layout
 * against that. Each kind of page has its own list of widgets and its own `format`, and the types
 * come from the schemas, so lists, types and guards change together.
 */
import { accepts, areDistinct } from "@shared/util/shapes";
import * as z from "zod/mini";

/**
 * `as const` keeps the single names in the type, which `widgetsOf` needs to infer the allowed
 * kinds.
 */
export const PERSON_PAGE_WIDGETS = [
  "identity",
  "relationships",
  "trips",
  "brief",
  "contact",
  "notes",
] as const;

export const TRIP_PAGE_WIDGETS = [
  "cover",
  "route",
  "itinerary",
  "bookings",
  "brief",
  "people",
  "documents",
  "commercial",
] as const;

export const CLIENT_PAGE_WIDGETS = [
  "identity",
  "trips",
  "people",
  "preferences",
  "contact",
  "notes",
] as const;

/** In the order of the page; a kind that is left out isn't shown. */
const widgetsOf = <Kind extends string>(kinds: readonly Kind[]) =>
  z
    .array(z.strictObject({ kind: z.enum(kinds), span: z.enum(["full", "main", "aside"]) }))
    .check(z.refine((widgets) => areDistinct(widgets.map(({ kind }) => kind))));

/**
 * Strict, so an unknown key refuses the layout instead of being dropped.
 */
const personPage = z.strictObject({
  format: z.literal("person-page/1"),
  widgets: widgetsOf(PERSON_PAGE_WIDGETS),
});

/**
 * `cover` is the style and is required even when the widget of that name is left out.
 */
const tripPage = z.strictObject({
  format: z.literal("trip-page/1"),
  cover: z.enum(["landscape", "plain"]),
  widgets: widgetsOf(TRIP_PAGE_WIDGETS),
});

const clientPage = z.strictObject({
  format: z.literal("client-page/1"),
  widgets: widgetsOf(CLIENT_PAGE_WIDGETS),
});

export type PersonPagePresentation = z.infer<typeof personPage>;
export type TripPagePresentation = z.infer<typeof tripPage>;
export type ClientPagePresentation = z.infer<typeof clientPage>;

/** How the page of a record is laid out; what its widgets show comes from the record. */
export type PagePresentation = PersonPagePresentation | TripPagePresentation | ClientPagePresentation;

/**
 * These guards accept an empty widget list; `layoutOf` is what turns one into null. A kind listed
 * twice fails, even with different spans.
 */
export const validPersonPagePresentation = accepts(personPage);
export const validTripPagePresentation = accepts(tripPage);
export const validClientPagePresentation = accepts(clientPage);
