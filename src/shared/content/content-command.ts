/*
 * Describes every change that can be asked of a content store, as one union of schemas told apart
 * by `type`. The types of the commands are inferred from the same schemas that check them, so the
 * two can't drift apart. Commands that change something existing mostly carry the revision that
 * the sender saw. The checks see the command alone: whether a page exists or a revision is still
 * current can't be told here.
 */
import { isCalendarDay } from "@shared/util/calendar-day";
import {
  accepts,
  areDistinct,
  boundedList,
  boundedText,
  digest,
  filledText,
  wholeFrom,
} from "@shared/util/shapes";
import { utf8Length } from "@shared/util/utf8";
import * as z from "zod/mini";
import { localId as id } from "./content-id";
import { CONTENT_MODEL, FILE_CATEGORIES, MAX_BODY_BYTES, MAX_TITLE_LENGTH } from "./content-model";
import { contentSource } from "./content-source";
import { type LibraryBinding, validLibraryBinding } from "./library-binding";
import { type PageDocument, validPageDocument } from "./page-document";
import { type PageLayout, validPageLayout } from "./page-layout";
import { MAX_STORED_PAGES } from "./page-tree";
import { type SavedZolView, validSavedZolView, validZolInstances, type ZolViewInstance } from "./saved-views";
import { type TravelSection, validTravelSection } from "./travel-section";
import { TRAVEL_TEMPLATES } from "./travel-templates";
import { zolReference } from "./workspace-references";

const idOrNull = z.nullable(id);
const expectedRevision = wholeFrom(0);
const name = filledText(MAX_TITLE_LENGTH);
/**
 * Bounded in characters and then in UTF-8 bytes, because the first limit alone lets too much
 * through: 60,000 times "é" is 60,000 characters but 120,000 bytes, and is refused.
 */
const body = boundedText(MAX_BODY_BYTES).check(z.refine((text) => utf8Length(text) <= MAX_BODY_BYTES));
const document = z.nullable(z.custom<PageDocument>(validPageDocument));
const views = z.custom<ZolViewInstance[]>(validZolInstances);

/** A new page's id leaves room for the endings of the pages made with it. */
const newId = (maxLength: number) =>
  id.check(z.refine((text) => text.length <= maxLength && text !== "home"));

/**
 * Shared by creating and saving a page, and optional in both, so a sender may leave out what it
 * doesn't want to state.
 */
const metadata = {
  layout: z.optional(z.custom<PageLayout>(validPageLayout)),
  tags: z.optional(boundedList(boundedText(64), 32)),
  isPrompt: z.optional(z.boolean()),
  isTemplate: z.optional(z.boolean()),
};

/** The pages that the sender saw. */
const expectedPages = boundedList(z.object({ id, revision: expectedRevision }), MAX_STORED_PAGES);
/**
 * Trashing and restoring need at least one page and each page once. The plain list above, which
 * `prepare-operational-pages` takes, may be empty.
 */
const affectedPages = expectedPages.check(
  z.minLength(1),
  z.refine((pages) => areDistinct(pages.map((page) => page.id))),
);
/** Pages with unsaved drafts. */
const protectedPageIds = boundedList(id, MAX_STORED_PAGES);

/**
 * A page can be bound to a record, to a library or to a travel section, but to no more than one of
 * them; none is fine too. The id may have 90 characters where ids in general may have 100, which
 * leaves 10 for an ending.
 */
const createPage = z
  .object({
    type: z.literal("create-page"),
    id: newId(90),
    ...metadata,
    source: z.optional(contentSource),
    recordBinding: z.optional(zolReference),
    operational: z.optional(z.custom<TravelSection>((value) => validTravelSection(value, true))),
    libraryBinding: z.optional(z.custom<LibraryBinding>(validLibraryBinding)),
    queryViews: z.optional(views),
    parentId: idOrNull,
    title: name,
    body,
    document,
  })
  .check(
    z.refine(
      ({ recordBinding, libraryBinding, operational }) =>
        [recordBinding, libraryBinding, operational].filter(Boolean).length <= 1,
    ),
  );

/**
 * `blocks` names the built-in parts of the page, each at most once. The parent isn't among the
 * fields, as `move-page` is the command that changes it.
 */
const savePage = z.object({
  type: z.literal("save-page"),
  /** The home page when absent. */
  id: z.optional(id),
  ...metadata,
  document: z.optional(document),
  expectedRevision,
  /** The `textMark` of that revision as the sender saw it. The service, which has only one, isn't told. */
  expectedText: z.optional(boundedText(32)),
  title: name,
  body,
  blocks: boundedList(z.enum(CONTENT_MODEL.blocks), CONTENT_MODEL.blocks.length).check(z.refine(areDistinct)),
});

/**
 * The view already carries the revision that it will have once saved: with an `expectedRevision`
 * of 4, `view.revision` must be 5.
 */
const saveView = z
  .object({
    type: z.literal("save-view"),
    expectedRevision,
    view: z.custom<SavedZolView>(validSavedZolView),
  })
  .check(z.refine(({ view, expectedRevision }) => view.revision === expectedRevision + 1));

/**
 * A new booking has to state an `expectedRevision` as well, since only the id can be null.
 */
const saveBooking = z.object({
  type: z.literal("save-booking"),
  /** Null for a new booking. */
  id: idOrNull,
  expectedRevision,
  name,
  date: z.string().check(z.refine(isCalendarDay)),
  status: z.enum(["planned", "confirmed"]),
});

/**
 * `type` selects the single schema that a command is checked against, so no two entries may claim
 * the same value; zod throws on such a union. Where two opposite commands take the same fields,
 * one entry covers both.
 */
const contentCommand = z.discriminatedUnion("type", [
  z.object({ type: z.literal("initialize"), starter: z.enum(["blank", "travel"]) }),
  z.object({ type: z.literal("refresh") }),
  z.object({
    type: z.literal("reconcile"),
    id,
    expectedRevision,
    action: z.enum(["use-file", "restore-saved"]),
    diskDigest: z.nullable(digest),
  }),
  createPage,
  savePage,
  z.object({
    type: z.literal("move-page"),
    id,
    expectedRevision,
    parentId: idOrNull,
    /** Null for the last place. */
    beforeId: idOrNull,
  }),
  z.object({ type: z.enum(["trash-page", "restore-page"]), id, expectedPages: affectedPages }),
  z.object({ type: z.literal("bind-record"), id, expectedRevision, reference: z.nullable(zolReference) }),
  z.object({ type: z.literal("set-page-views"), id, expectedRevision, views }),
  saveView,
  z.object({
    type: z.literal("apply-travel-template"),
    id: newId(60),
    template: z.enum(TRAVEL_TEMPLATES),
    parentId: idOrNull,
    title: name,
    clientId: idOrNull,
    /** With all planning pages. */
    fullTrip: z.boolean(),
  }),
  z.object({
    type: z.literal("prepare-operational-pages"),
    id,
    expectedRevision,
    expectedPages,
    protectedPageIds,
  }),
  z.object({ type: z.literal("prepare-trip-notebook"), id, expectedRevision, protectedPageIds }),
  saveBooking,
  z.object({
    type: z.literal("widget"),
    enabled: z.boolean(),
    scenario: z.enum(["normal", "stale", "failure"]),
  }),
  z.object({ type: z.enum(["trash-file", "restore-file"]), id, expectedRevision }),
  z.object({ type: z.literal("rename-file"), id, expectedRevision, name }),
  z.object({
    type: z.literal("place"),
    id,
    expectedRevision,
    subjectId: idOrNull,
    category: z.optional(z.enum(FILE_CATEGORIES)),
  }),
]);

/** A change that the user or an agent asks of a store. */
export type ContentCommand = z.infer<typeof contentCommand>;
/**
 * An entry that covers two types is found only when both are named: `CommandOf<"trash-page" |
 * "restore-page">` gives the command, while `CommandOf<"trash-page">` alone gives `never`.
 */
export type CommandOf<Type extends ContentCommand["type"]> = Extract<ContentCommand, { type: Type }>;

export const validContentCommand = accepts(contentCommand);
