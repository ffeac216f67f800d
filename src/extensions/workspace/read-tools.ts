import type { WorkspaceReadTool } from "@shared/assistant/workspace-reads";
import type { ToolDescription } from "../engine-api";
import { parametersOf, recordReference, text, whole } from "./tool-parameters";

// Read by the agent, so not translated.

const nextOffset = whole("Where to go on: the nextOffset of the answer before.");

/** What each tool reads. Its operation has the same name without "workspace_". */
export const READ_TOOLS: Record<WorkspaceReadTool, ToolDescription> = {
  workspace_skill: {
    description:
      "Load one of the reviewed procedures that the workspace's description lists. Do so before work that it covers.",
    parameters: parametersOf(
      { id: text("The procedure's id."), version: text("Its version, as listed.") },
      "id",
      "version",
    ),
  },
  workspace_documents: {
    description:
      "List the workspace's documents, those of its records, pages and private files, or read the text of one shared document.",
    parameters: parametersOf({
      id: text("The recordId of a shared document whose text to read. Leave it out for the list."),
      search: text("Only documents that contain these words."),
      offset: nextOffset,
    }),
  },
  workspace_destination: {
    description:
      "Read a place: its record, the guide written for it, and what the travel library knows of it.",
    parameters: parametersOf({ reference: recordReference("The place.") }, "reference"),
  },
  workspace_library: {
    description:
      "Find venues, experiences or suppliers around a place in the travel library, or read one of them.",
    parameters: parametersOf(
      {
        reference: recordReference("The place."),
        query: {
          type: "object",
          properties: {
            kind: { enum: ["venue", "experience", "supplier"] },
            id: text("Reads the profile of one entry; without search and after."),
            search: text("Only entries with these words."),
            after: text("Where to go on: the nextCursor of the answer before."),
          },
          required: ["kind"],
          additionalProperties: false,
        },
      },
      "reference",
      "query",
    ),
  },
  workspace_schema: {
    description:
      "Read how the workspace is built: the kinds of its content, and its record model with entities, fields and queries.",
    parameters: parametersOf({}),
  },
  workspace_search: {
    description: "Find pages, sections, files and records by words in their names and text.",
    parameters: parametersOf(
      { query: { ...text("The words, all of which must occur."), maxLength: 200 } },
      "query",
    ),
  },
  workspace_record: {
    description: "Read one record with all its values.",
    parameters: parametersOf({ reference: recordReference("The record.") }, "reference"),
  },
  workspace_query: {
    description: "List records by one of the record model's queries.",
    parameters: parametersOf(
      {
        query: {
          type: "object",
          properties: {
            queryId: text("The query's id, such as trip:all."),
            modelDigest: text("The modelDigest of the workspace's description or of its schema."),
            context: recordReference(
              "The record whose related records are listed, for a query that has a contextEntity.",
            ),
            search: text("Only records that contain these words."),
            filters: { type: "object", description: "By field: a value, or a list of which one must fit." },
            sort: {
              type: "object",
              properties: { field: { type: "string" }, direction: { enum: ["asc", "desc"] } },
            },
            offset: whole("How many rows to pass over."),
            limit: { ...whole("How many rows to list.", 1), maximum: 100 },
          },
          required: ["queryId", "modelDigest"],
        },
      },
      "query",
    ),
  },
  workspace_file: {
    description: "Read the text of a file that is a record. Of other files only name and type are told.",
    parameters: parametersOf({ reference: recordReference("The file.") }, "reference"),
  },
  workspace_content: {
    description: "Read the text of a page or file of the workspace.",
    parameters: parametersOf(
      {
        id: text("The id of the page or file."),
        revision: whole("An earlier revision. Leave it out for the current one.", 1),
        visibility: { enum: ["agency", "personal"], description: "personal for a private file." },
        offset: nextOffset,
      },
      "id",
    ),
  },
  workspace_pages: {
    description: "List the workspace's pages, and its saved views.",
    parameters: parametersOf({ offset: nextOffset }),
  },
  workspace_view: {
    description:
      "Read a working state: the brief of a record, the plan and bookings of a trip, travel operations, or the workspace's defaults and blueprint.",
    parameters: parametersOf(
      {
        view: {
          type: "object",
          properties: {
            kind: { enum: ["brief", "trip", "travel-operations", "defaults", "blueprint"] },
            reference: {
              anyOf: [recordReference("The record that the state belongs to."), { type: "null" }],
              description: "null for defaults, blueprint, and the travel operations of the whole workspace.",
            },
          },
          required: ["kind", "reference"],
          additionalProperties: false,
        },
      },
      "view",
    ),
  },
};
