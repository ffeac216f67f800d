/*
 * Gives the translated label of a widget on a trip, client or person page. Each page has its own
 * table from widget kind to text key, and its function passes the key it finds to the translator
 * it was given. The tables are typed by the kinds in the presentations, so a kind added there
 * doesn't compile here until it has a label.
 */
import type { TextKey, Translate } from "@shared/i18n/translate";
import type {
  ClientPagePresentation,
  PagePresentation,
  PersonPagePresentation,
  TripPagePresentation,
} from "@shared/records/page-presentations";

type WidgetKind<Presentation extends PagePresentation> = Presentation["widgets"][number]["kind"];

const TRIP_LABELS: Record<WidgetKind<TripPagePresentation>, TextKey> = {
  cover: "tripPage.cover",
  route: "tripPage.route",
  itinerary: "tripPage.itinerary",
  bookings: "tripPage.bookings",
  brief: "tripPage.brief",
  people: "tripPage.people",
  documents: "tripPage.documents",
  commercial: "tripPage.commercial",
};

const CLIENT_LABELS: Record<WidgetKind<ClientPagePresentation>, TextKey> = {
  identity: "clientPage.identity",
  trips: "clientPage.trips",
  people: "clientPage.people",
  preferences: "clientPage.preferences",
  contact: "clientPage.contact",
  notes: "clientPage.notes",
};

/**
 * Brief and notes borrow texts from other groups, so rewording those changes this page as well.
 */
const PERSON_LABELS: Record<WidgetKind<PersonPagePresentation>, TextKey> = {
  identity: "personPage.identity",
  relationships: "personPage.relationships",
  trips: "personPage.trips",
  brief: "clientPage.agencyBrief",
  contact: "personPage.contact",
  notes: "recordProfile.notes",
};

export const tripWidgetLabel = (kind: WidgetKind<TripPagePresentation>, t: Translate) => t(TRIP_LABELS[kind]);

export const clientWidgetLabel = (kind: WidgetKind<ClientPagePresentation>, t: Translate) =>
  t(CLIENT_LABELS[kind]);

export const personWidgetLabel = (kind: WidgetKind<PersonPagePresentation>, t: Translate) =>
  t(PERSON_LABELS[kind]);
