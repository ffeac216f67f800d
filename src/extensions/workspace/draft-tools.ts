/*
 * Builds, once as the module loads, the table that tells the agent what each draft tool does and
 * which input it takes. addDraftAccess looks up each tool's name in it and registers the entry
 * together with a function that sends the input to the application, so no request is made from
 * here. The table's type takes its keys from WORKSPACE_DRAFT_TOOLS, so a tool added there without
 * an entry here fails the type check. The pieces above the table are plain constants that it reads
 * while it is built, so they have to stay above it.
 */
import type { WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import type { ToolDescription } from "../engine-api";
import { list, parametersOf, recordReference, text, whole } from "./tool-parameters";

// Read by the agent, so not translated.

export type WorkspaceDraftTool = keyof typeof WORKSPACE_DRAFT_TOOLS;

/**
 * Other parts of the same proposal point to these ids: dependsOn names a group's id, and links and
 * recordFrom name a change's id. A requestId is made the same way but has another use: it stays
 * the same when the same content is sent again.
 */
const ownId = (what: string) => text(`An id of your own for ${what}: letters, digits, _ and -.`);
/**
 * Null is a value of its own here, so workStart can be listed as required and still say that there
 * is no day. Where a day must be given, the type is narrowed afterwards, as "propose" does with
 * date.
 */
const day = (description: string) => ({ type: ["string", "null"], format: "date", description });

/**
 * Ends the description of expectedRevision for records and pages alike. The field is not among the
 * names listed after the properties, since a create has no earlier revision to give, so this
 * sentence is what asks for it on an update.
 */
const WHY_REVISION =
  "Give it with every update: without it, new text takes out what the user has written since you read the old one.";

/**
 * The constant kind tells this shape from pageChange, as a group's changes may be either. Only
 * kind, id and action are listed after the properties, because the rest depends on the action:
 * entity goes with create, reference with the others. A proposed record doesn't exist yet, so
 * links holds change ids: if change "c1" creates a client, a later change can point to it with {
 * client: "c1" }. The revision is text here, but a whole number for pages.
 */
const recordChange = parametersOf(
  {
    kind: { const: "record" },
    id: ownId("the change"),
    action: { enum: ["create", "update", "archive", "restore"] },
    entity: text("What kind of record to create. Only for create."),
    reference: recordReference("The record to change. Not for create."),
    expectedRevision: text(`The record's revision as you read it. ${WHY_REVISION}`),
    values: { type: "object", description: "The new values, by field." },
    links: {
      type: "object",
      description: "By field, the id of an earlier change of this group that creates the record to point to.",
    },
  },
  "kind",
  "id",
  "action",
);

/**
 * Two kinds of id meet here. A new page is known by the pageId chosen for it: after a create with
 * pageId "guide", a later change puts a page under it with parentId "guide". A new record is known
 * by the id of the change that creates it, which goes into recordFrom, while reference is for a
 * record that already exists.
 */
const pageChange = parametersOf(
  {
    kind: { const: "page" },
    id: ownId("the change"),
    action: { enum: ["create", "update", "move", "bind", "trash", "restore"] },
    pageId: text("The page. For create an id of your own, if others are put under the new page."),
    expectedRevision: whole(`The page's revision as you read it. ${WHY_REVISION}`, 1),
    title: text("The page's title."),
    body: text('The page\'s whole text. Keep the address behind each mention: "Ana (oru-content://…)".'),
    parentId: text(
      "The page to put it under, or the pageId of one that an earlier change of this group creates.",
    ),
    beforeId: text("The page to put it before."),
    reference: recordReference(
      "The record whose own page this becomes. It then opens in the record's place, not among the pages, and a record has only one. Leave it out for a list or note about a record.",
    ),
    recordFrom: text("The id of the change of this group that creates the page's record."),
  },
  "kind",
  "id",
  "action",
);

/**
 * Shared by the three actions of workspace_trip_plan, each of which adapts it: "add-item" takes it
 * whole and adds fields, "propose" rules out null for date and time, and "remove-item" leaves
 * those two out. The time pattern takes "09:30" but neither "9:30" nor "24:00"; it applies to text
 * alone, so null still passes.
 */
const PLAN_VALUES = {
  itemId: text("The item's stable id from the trip. Leave it out of add-item for a new item."),
  date: day("The local date."),
  time: { type: ["string", "null"], pattern: "^([01]\\d|2[0-3]):[0-5]\\d$", description: "The local time." },
  reason: text("Why, for the advisor who reviews it."),
  workStart: day("When the advisor starts on it, or null."),
  workEnd: day("When the advisor is done with it, or null."),
};

/**
 * Makes one alternative of the tool's anyOf, told apart by the constant action; only values
 * differs in shape between them. The revision travels as text of 1 to 30 digits, because a
 * JavaScript number is exact only up to about 16 digits and a longer revision would be rounded. It
 * and modelDigest are copied from the trip view, so that view has to be read first.
 */
const planDraft = (action: string, description: string, values: object) => ({
  description,
  ...parametersOf(
    {
      action: { const: action },
      requestId: ownId("the request; keep it for a retry with the same content"),
      reference: recordReference("The trip."),
      modelDigest: text("The modelDigest of the trip view."),
      revision: { ...text("The revision of the trip view."), pattern: "^[0-9]{1,30}$" },
      values,
    },
    "action",
    "requestId",
    "reference",
    "modelDigest",
    "revision",
    "values",
  ),
});

/**
 * Leaves reason, workStart and workEnd in work, for "remove-item", which has no new date or time
 * to give. A field added to PLAN_VALUES ends up in work too, and so in "remove-item", unless it is
 * also named here. date and time are taken out by name so that "propose" can spread them again
 * with a narrower type.
 */
const { itemId, date, time, ...work } = PLAN_VALUES;

/** What each tool saves or looks up. The host checks every input again. */
export const DRAFT_TOOLS: Record<WorkspaceDraftTool, ToolDescription> = {
  workspace_propose_changes: {
    description:
      'Save a proposal to change pages and records, for the user\'s review. It changes nothing by itself. Of records, only those can be created or changed whose entity has creation or editing fields in workspace_schema. Changes that must be applied together form a group. One whose status is "unsent" is worked out only once the user has looked at it.',
    parameters: parametersOf(
      {
        title: text("What the proposal does, in a few words."),
        groups: list(
          parametersOf(
            {
              id: ownId("the group"),
              title: text("What the group does."),
              dependsOn: list({ type: "string" }, "Earlier groups without which it makes no sense."),
              changes: list({ anyOf: [recordChange, pageChange] }, "1 to 50 changes."),
            },
            "id",
            "title",
            "dependsOn",
            "changes",
          ),
          "1 to 20 groups.",
        ),
        proposalId: text("The proposal that this one replaces."),
        expectedRevision: whole("The revision of that proposal."),
      },
      "title",
      "groups",
    ),
  },
  workspace_proposal_status: {
    description: "Read a saved proposal with its status. Only this tells whether the user applied it.",
    parameters: parametersOf({ id: text("The proposal's id.") }, "id"),
  },
  workspace_comms_draft: {
    description: "Save the draft of a message, for the user's review. Nothing is sent.",
    parameters: parametersOf(
      {
        recipients: list({ type: "string" }, "Addresses or names."),
        subject: text("The subject."),
        body: text("The message."),
        sources: list(
          { type: "object" },
          "References of the pages, files and records that the message rests on, copied unchanged from earlier answers.",
        ),
        id: text(
          "The draft that this one replaces. If the user has edited it or marked it ready, it stays, and this one is saved beside it under another id.",
        ),
        expectedRevision: whole("The revision of that draft."),
      },
      "recipients",
      "subject",
      "body",
      "sources",
    ),
  },
  workspace_comms_drafts: {
    description: "List the saved drafts of messages.",
    parameters: parametersOf({}),
  },
  workspace_trip_plan: {
    description:
      "Save one change of a trip's itinerary as a draft, for the user's review. Read workspace_view of kind trip first.",
    parameters: {
      anyOf: [
        planDraft(
          "propose",
          "Reschedule an item.",
          parametersOf(
            { ...PLAN_VALUES, date: { ...date, type: "string" }, time: { ...time, type: "string" } },
            "itemId",
            "date",
            "time",
            "reason",
            "workStart",
            "workEnd",
          ),
        ),
        planDraft(
          "add-item",
          "Add an item, or edit an addition that is still a draft.",
          parametersOf(
            {
              ...PLAN_VALUES,
              name: text("A short title."),
              kind: text("The kind of item, as the trip's other items have it."),
              legId: text("The leg of the route that it belongs to."),
              notes: text("For the advisor."),
              description: text("For the client."),
              endDate: day("The last day, of an item that takes several."),
              library: parametersOf(
                {
                  anchor: recordReference("The place under which the entry was found."),
                  sourceWorkspaceId: text("The entry's sourceWorkspaceId."),
                  kind: { enum: ["venue", "experience"] },
                  id: text("The entry's id."),
                },
                "anchor",
                "sourceWorkspaceId",
                "kind",
                "id",
              ),
            },
            "date",
            "time",
            "name",
            "kind",
            "reason",
            "workStart",
            "workEnd",
          ),
        ),
        planDraft(
          "remove-item",
          "Propose to remove an item.",
          parametersOf({ itemId, ...work }, "itemId", "reason", "workStart", "workEnd"),
        ),
      ],
    },
  },
  workspace_model_state: {
    description: "Read the versions of the record model, and the proposals to add to it.",
    parameters: parametersOf({
      version: whole("An earlier version. Leave it out for the current one.", 1),
      proposalId: text("A proposal to read in full."),
    }),
  },
  workspace_propose_model: {
    description:
      "Save a proposal to add entities and fields to the record model, for the user's review. Read workspace_model_state first.",
    parameters: parametersOf(
      {
        requestId: ownId("the request; keep it for a retry with the same content"),
        baseVersion: whole("The current version.", 1),
        title: text("What the proposal adds."),
        rationale: text("Why."),
        entities: list(
          parametersOf({ key: text("Its key, in lower case."), label: text("Its name.") }, "key", "label"),
          "New entities, at most 20.",
        ),
        fields: list(
          {
            type: "object",
            properties: {
              entity: text("The entity's key."),
              key: text("The field's key, in lower case."),
              label: text("Its name."),
              type: text("Its type, as the model's other fields have it."),
              target: text("The entity that a reference points to."),
            },
            required: ["entity", "key", "label", "type"],
          },
          "New fields, at most 100.",
        ),
        backfills: list(
          {
            type: "object",
            properties: {
              sourceEntity: { type: "string" },
              targetEntity: { type: "string" },
              whereNotEmpty: text("Copies only the records that have a value in this field."),
              fields: {
                type: "object",
                description: "By field of the target: { sourceField }, { sourceId: true } or { value }.",
              },
            },
            required: ["sourceEntity", "targetEntity", "fields"],
          },
          "Records to copy into a new entity, at most 20.",
        ),
        id: text("The proposal that this one replaces."),
        revision: whole("The revision of that proposal.", 1),
      },
      "requestId",
      "baseVersion",
      "title",
      "rationale",
      "entities",
      "fields",
      "backfills",
    ),
  },
};
