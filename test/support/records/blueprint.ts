/*
 * Builds a complete workspace blueprint as test data, in which the parts refer to each other by
 * key. The trip page holds a view and two children, and the creation flow leads through route,
 * fees and people in three steps. Callers pass only the top-level members that they want to be
 * different.
 */
import type { WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import { DIGEST } from "./records";

/** The blueprint of a travel practice: a trip's page comes with the trip, a client's on request. */
export function workspaceBlueprint(fields: Partial<WorkspaceBlueprint> = {}): WorkspaceBlueprint {
  // One object serves both the trip page and its day notes, so a test that edits it in place
  // changes both. The next call makes a new one.
  const section = { heading: "Overview", prompt: "What matters?" };
  // The overrides at the end replace whole members without merging: a test that passes
  // pageTemplates with only a client loses the trip page. The view's query id, trip:related:items,
  // is one that recordModel makes from the trip's items relation in travelModel, so the names must
  // agree where a test uses both.
  return {
    format: "workspace-blueprint/1",
    key: "travel",
    version: "2",
    label: "Travel",
    requires: [{ key: "model", version: null, digest: DIGEST }],
    experience: { kind: "travel", navigation: ["client", "trip"] },
    profiles: { client: { summaryField: "notes", metaFields: ["name"], detailFields: [] } },
    pageTemplates: {
      trip: {
        label: "Trip",
        autoCreate: true,
        collection: { key: "trips", label: "Trips" },
        presentation: { format: "trip-page/1", cover: "plain", widgets: [{ kind: "route", span: "full" }] },
        layout: "document",
        sections: [section],
        views: [{ queryId: "trip:related:items", columns: ["name"], layout: "table" }],
        children: [
          {
            key: "days",
            label: "Itinerary",
            presentation: { format: "travel-section/1", section: "itinerary" },
            sections: [],
            views: [],
          },
          { key: "day-notes", label: "Notes", parentKey: "days", sections: [section], views: [] },
        ],
      },
      client: { label: "Client", autoCreate: false, sections: [], views: [], children: [] },
    },
    creationFlows: {
      trip: {
        entity: "trip",
        label: "New trip",
        page: "required",
        steps: [
          {
            id: "route",
            kind: "fields",
            label: "Route",
            optional: false,
            fields: ["client_id"],
            handler: "trip-route",
            maxLegs: 30,
          },
          { id: "fees", kind: "operation", label: "Fees", optional: true, fields: [], handler: "trip-fees" },
          {
            id: "people",
            kind: "related",
            label: "People",
            optional: true,
            fields: ["name"],
            entity: "traveler",
            allowExisting: true,
            relationship: {
              entity: "participant",
              sourceField: "trip_id",
              targetField: "traveler_id",
              fields: ["role"],
            },
          },
        ],
      },
    },
    operationalDefaults: { time: { activity: "planning", roundingMinutes: 15 }, fees: { basis: "fixed" } },
    briefDefaults: { client: ["Preferences"] },
    capabilities: [],
    ...fields,
  };
}
