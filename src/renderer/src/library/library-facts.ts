/*
 * Holds the fixed vocabulary for showing library items: the kinds with their labels, and which
 * facts are shown in which order. Raw facts arrive as strings under free names; they are looked up
 * by the label tables, turned into readable text and dropped when empty. Coordinates become a map
 * address by a separate path. Nothing here keeps state.
 */
import { own } from "@renderer/records/display-value";
import type { TextKey } from "@shared/i18n/translate";
import type { LibraryKind, LibraryProfile } from "@shared/records/travel-library";

/**
 * The order is also that of the tabs in the library list.
 */
export const LIBRARY_KINDS: { kind: LibraryKind; label: TextKey; hint: TextKey }[] = [
  { kind: "venue", label: "travelLibrary.venues", hint: "travelLibraryHub.venuesHint" },
  { kind: "experience", label: "travelLibrary.experiences", hint: "travelLibraryHub.experiencesHint" },
  { kind: "supplier", label: "travelLibrary.suppliers", hint: "travelLibraryHub.suppliersHint" },
];

export const kindLabel = (kind: LibraryKind): TextKey =>
  LIBRARY_KINDS.find((each) => each.kind === kind)?.label ?? "travelLibrary.title";

/**
 * Pairs rather than an object, because their order is the order on screen.
 */
type FactLabels = [name: string, label: TextKey][];

export const PROFILE_FACTS: FactLabels = [
  ["duration", "travelLibrary.duration"],
  ["pace", "travelLibrary.pace"],
  ["mobility", "travelLibrary.mobility"],
  ["seasonality", "travelLibrary.seasonality"],
  ["amenities", "travelLibrary.amenities"],
  ["bestFor", "travelLibrary.bestFor"],
  ["avoidFor", "travelLibrary.considerations"],
];

export const RELATIONSHIP_FACTS: FactLabels = [
  ["contactName", "travelLibrary.contact"],
  ["contactMethod", "travelLibrary.contactDetails"],
  ["perks", "travelLibrary.perks"],
  ["keyNotes", "travelLibrary.keyNotes"],
  ["notes", "travelLibrary.relationshipNotes"],
  ["status", "travelLibrary.status"],
];

/** A fact as people read it. The library keeps some as a list, written as JSON. */
export function factText(value: string): string {
  // '["spa","pool"]' becomes "spa · pool", while '12' parses to a number, is no list and stays
  // "12". An empty list gives "", which shownFacts then leaves out.
  const list = listIn(value);
  return list ? list.filter((each) => typeof each === "string").join(" · ") : value;
}

function listIn(value: string): unknown[] | null {
  try {
    const parsed: unknown = JSON.parse(value);
    return Array.isArray(parsed) ? parsed : null;
  } catch {
    // Plain prose is not JSON and ends up here, so throwing is the ordinary case and means "show
    // it as it stands".
    return null;
  }
}

export interface ShownFact {
  label: TextKey;
  text: string;
}

/** Those that say something, in the order of their labels. */
export const shownFacts = (facts: Record<string, string>, labels: FactLabels): ShownFact[] =>
  labels
    .map(([name, label]) => ({ label, text: factText(own(facts, name) ?? "") }))
    .filter(({ text }) => text !== "");

/** The public map that a place is shown on. It marks and centres what its address names. */
const MAP_SITE = "https://www.openstreetmap.org/";
const MAP_ZOOM = 16;

/**
 * Fixed to English so that the decimal sign is a point in whatever language the app runs. Unlike
 * String(), it writes no exponent: 0.0000001 stays that instead of becoming 1e-7.
 */
const decimal = new Intl.NumberFormat("en", { useGrouping: false, maximumFractionDigits: 20 });

export function mapLink({ latitude, longitude }: NonNullable<LibraryProfile["coordinates"]>): string {
  // 48.5 and 2.25 give "?mlat=48.5&mlon=2.25#map=16/48.5/2.25": the query sets the marker, the
  // hash the zoom and the centre.
  const [lat, lon] = [decimal.format(latitude), decimal.format(longitude)];
  return `${MAP_SITE}?mlat=${lat}&mlon=${lon}#map=${MAP_ZOOM}/${lat}/${lon}`;
}
