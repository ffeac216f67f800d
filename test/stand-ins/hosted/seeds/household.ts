/*
 * Stores the sample notes, documents and other family records in a workspace. Each sample states
 * only what sets it apart, seedHousehold fills in the rest from shared defaults, and the key in
 * the table becomes the record's id.
 */
import { type FamilyContent, storeFamilyRecord } from "../family/family-records";
import type { Workspace } from "../service";
import { day } from "./days";

/**
 * Kind and title have to be written out; whatever else is left out comes from NOTHING_MORE.
 */
type Written = Pick<FamilyContent, "kind" | "title"> & Partial<FamilyContent>;

const RECORDS: Record<string, Written> = {
  "note-key": {
    kind: "note",
    title: "Where the spare key is",
    fields: { notes: "Mrs Lind, second floor.\nShe is away in August." },
  },
  "note-boiler": {
    kind: "note",
    title: "Why we kept the old boiler",
    fields: { notes: "The new one needs another chimney. Ask again when the roof is done." },
    evidence: [
      { source: "mail", id: "Offer of the plumber", url: "https://example.com/offer" },
      { source: "paper_archive", id: "Folder House, page 12" },
    ],
  },
  "note-gift": {
    kind: "note",
    title: "Gift ideas for Ben",
    fields: { notes: "A bicycle bell." },
    accessClass: "personal",
    ownerActor: "Ada Example",
  },
  "document-passport": {
    kind: "document",
    title: "Passport of Ada",
    fields: { number: "X0000000", expires: day(700), pages: 32 },
    accessClass: "personal",
    ownerActor: "Ada Example",
  },
  "commitment-choir": {
    kind: "commitment",
    title: "Choir on Tuesdays",
    fields: { notes: "Ada sings, Ben cooks." },
  },
  "media-film": { kind: "media_annotation", title: "The film with the lighthouse" },
};

/**
 * Shared and without an owner by default, so a personal sample sets both accessClass and
 * ownerActor.
 */
const NOTHING_MORE = {
  fields: {},
  accessClass: "shared" as const,
  ownerActor: null,
  links: [],
  evidence: [],
};

/** What the household has written down. */
export function seedHousehold(workspace: Workspace): void {
  for (const [id, record] of Object.entries(RECORDS)) {
    // The sample is spread last and wins key by key: the film gets empty fields, while a note's
    // fields replace the default whole.
    storeFamilyRecord(workspace, id, { ...NOTHING_MORE, ...record }, { revision: 1 });
  }
}
