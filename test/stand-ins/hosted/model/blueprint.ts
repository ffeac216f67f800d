/*
 * Holds the blueprint that readBlueprint falls back on, both as the active definition and as the
 * suggestion, while a workspace has none stored. It is plain data: page templates, creation flows
 * and defaults, grouped by entity key. The two small builders keep the repeated parts alike;
 * tripPage uses one role both as the page's key and as the section of its presentation, so the two
 * can't drift apart. The object is shared by all workspaces, and effectiveBlueprint clones it
 * before laying customizations over it.
 */
import { TRAVEL_BLUEPRINT_KEY, type TravelSectionRole } from "@shared/content/travel-section";
import type { WorkspaceBlueprint } from "@shared/records/workspace-blueprint";

/**
 * Grouped by entity key, with field keys inside, so a renamed field has to be renamed here as
 * well. The same goes for the view under the client template: its queryId follows the pattern that
 * connect() gives to queries, "client:related:trips" for the relation "trips" of "client".
 */
const PROFILES = {
  client: {
    summaryField: "notes",
    metaFields: ["kind", "city"],
    detailFields: ["email", "phone", "contact_method", "lead_surname"],
  },
  traveler: { summaryField: "notes", metaFields: ["dietary_restrictions"], detailFields: ["email", "phone"] },
};

/**
 * A heading with the prompt below it. A trip page passes its own label as the heading, so the page
 * "Itinerary" has one section "Itinerary".
 */
const section = (heading: string, prompt: string) => ({ heading, prompt });

/** One page of a trip's notebook. */
const tripPage = (key: TravelSectionRole, label: string, prompt: string) => ({
  key,
  label,
  presentation: { format: "travel-section/1" as const, section: key },
  sections: [section(label, prompt)],
  views: [],
});

/** The blueprint that a travel workspace starts with. */
export const TRAVEL_BLUEPRINT: WorkspaceBlueprint = {
  format: "workspace-blueprint/1",
  key: TRAVEL_BLUEPRINT_KEY,
  version: "2.0.0",
  label: "Example Travel",
  requires: [],
  experience: { kind: "travel", navigation: ["client", "trip", "traveler", "place"] },
  profiles: PROFILES,
  pageTemplates: {
    trip: {
      label: "Trip",
      autoCreate: true,
      layout: "collection",
      sections: [],
      views: [],
      children: [
        tripPage("itinerary", "Itinerary", "How the days hang together."),
        tripPage("advisor-notes", "Advisor notes", "What only the team should read."),
      ],
    },
    client: {
      label: "Client",
      autoCreate: true,
      sections: [section("Brief", "Add the context your team needs.")],
      views: [{ queryId: "client:related:trips", columns: ["status", "start_date"], layout: "table" }],
      children: [],
    },
    traveler: {
      label: "Person",
      autoCreate: false,
      sections: [section("At a glance", "A short introduction.")],
      views: [],
      children: [],
    },
  },
  creationFlows: {
    trip: {
      entity: "trip",
      label: "New trip",
      page: "required",
      steps: [
        {
          id: "route",
          label: "Route",
          kind: "fields",
          optional: false,
          handler: "trip-route",
          maxLegs: 10,
          fields: ["client_id", "start_date", "end_date"],
        },
        {
          id: "fees",
          label: "Fees",
          kind: "operation",
          optional: true,
          handler: "trip-fees",
          fields: ["hourly_rate"],
        },
        {
          id: "people",
          label: "People",
          kind: "operation",
          optional: true,
          handler: "trip-people",
          fields: [],
        },
        {
          id: "itinerary",
          label: "Itinerary",
          kind: "operation",
          optional: true,
          handler: "trip-itinerary",
          fields: [],
        },
      ],
    },
  },
  operationalDefaults: { time: { activity: "planning", roundingMinutes: 15 }, fees: { basis: "fixed" } },
  briefDefaults: {
    trip: ["Priorities", "Preferences", "Decisions"],
    client: ["Background", "Preferences", "Important dates"],
  },
  capabilities: [],
};
