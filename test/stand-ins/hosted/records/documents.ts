/*
 * Files documents on records and finds them again. A document is a file record plus a filing entry
 * in the state under the same id, which holds its text, category, owner, links and history. The
 * bytes arrive either in one request through saveDocument, or in three through stageDocument,
 * uploadDocument and finalizeDocument, with the input waiting under its request id in between.
 * Both ways end in fileDocument, which does the checks against the model and the owner. A file
 * that has no filing entry is still listed, with defaults in its place.
 */
import { sha256 } from "@main/util/digest";
import type { ZolReference } from "@shared/content/workspace-references";
import { z } from "zod";
import { writeOnce } from "../idempotency";
import { insist, insistCurrent, insistFound } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";
import { addFile, readBytes, storeBytes, storedFile } from "./files";
import {
  findRow,
  insistModel,
  insistRevision,
  keyOf,
  newRecordId,
  type Row,
  referenceTo,
  rowAt,
  rowsOf,
  titleOf,
} from "./records";

const MOST_ITEMS = 100;
const EXCERPT_LENGTH = 300;

const text = z.string();
/**
 * Lets any object through, even an empty one; its parts are checked later, when rowAt looks up the
 * record.
 */
const reference = z.custom<ZolReference>((value) => typeof value === "object" && value !== null);

/**
 * Strict, so an unknown key refuses the whole input. The two optional sources are settled by the
 * callers: saveDocument wants exactly one of them, stageDocument leaves both out of the schema.
 */
const filing = z.strictObject({
  requestId: z.uuid(),
  modelDigest: text,
  name: text.trim().min(1),
  originalName: text,
  mime: text.min(1),
  size: z.int().positive(),
  digest: text.regex(/^[0-9a-f]{64}$/),
  category: text.min(1),
  text,
  owner: reference,
  ownerRevision: text,
  links: z.array(reference),
  /** A file that is here already, in place of the bytes. */
  reuseId: text.min(1).optional(),
  contentBase64: z.base64().optional(),
});

type Filing = z.output<typeof filing>;

/**
 * Owner and links are kept as keys of the form entity/id. Titles are looked up for each reply, so
 * a renamed record shows its new name.
 */
interface Filed {
  originalName: string;
  category: string;
  text: string;
  owner: string;
  links: string[];
  audit: {
    actor: string;
    at: string;
    event: "filed" | "linked";
    name: string;
    category: string;
    digest: string;
  }[];
}

const filedAs = ({ state }: Workspace, fileId: string): Filed | undefined =>
  state.get<Filed>("document", fileId);

/** The record that a document is filed on. */
function namedRecord(workspace: Workspace, key: string) {
  // The answer is a list of one or none, so a record that is gone drops out of the owner or the
  // links instead of failing the whole document.
  const [entity, id] = key.split("/") as [string, string];
  const row = findRow(workspace, entity, id);
  return row ? [{ reference: referenceTo(workspace, entity, id), title: titleOf(workspace, row) }] : [];
}

/**
 * Merges three sources: the file's record, the stored data on its bytes and the filing entry. Only
 * the last may be missing; then the name stands in for the original name, the category is "other",
 * and owner is left out altogether.
 */
function documentOf(workspace: Workspace, file: Row) {
  const filed = filedAs(workspace, file.id);
  const [owner] = filed ? namedRecord(workspace, filed.owner) : [];
  const name = String(file.values.name);
  return {
    reference: referenceTo(workspace, "file", file.id),
    name,
    originalName: filed?.originalName ?? name,
    ...storedFile(workspace, file.id),
    category: filed?.category ?? "other",
    indexState: "ready",
    excerpt: (filed?.text ?? "").slice(0, EXCERPT_LENGTH),
    ...(owner && { owner }),
    links: filed?.links.flatMap((key) => namedRecord(workspace, key)) ?? [],
    audit: filed?.audit ?? [],
  };
}

/**
 * A record that is merely linked counts as much as the owner.
 */
export const documentsFiledOn = (workspace: Workspace, row: Row): Row[] =>
  rowsOf(workspace, "file").filter(({ id }) => {
    const filed = filedAs(workspace, id);
    return filed && [filed.owner, ...filed.links].includes(keyOf(row));
  });

const listing = z.strictObject({
  search: text.optional(),
  digest: text.optional(),
  context: reference.nullish(),
  offset: z.int().min(0).default(0),
  limit: z.int().min(1).max(MOST_ITEMS).default(MOST_ITEMS),
});

export function listDocuments(workspace: Workspace, body: unknown) {
  const { success, data } = listing.safeParse(body);
  insist(success);
  const { search = "", digest, context, offset, limit } = data;
  // A context narrows the list to the files of one record, and rowAt refuses a context that
  // doesn't exist.
  const files = context ? documentsFiledOn(workspace, rowAt(workspace, context)) : rowsOf(workspace, "file");
  // An empty search becomes an empty text, which every content includes, so it filters nothing
  // out.
  const wanted = search.trim().toLowerCase();
  const found = files.filter(({ id, values }) => {
    const content = `${values.name}\n${filedAs(workspace, id)?.text ?? ""}`.toLowerCase();
    return content.includes(wanted) && (!digest || storedFile(workspace, id).digest === digest);
  });
  const items = found.slice(offset, offset + limit).map((file) => documentOf(workspace, file));
  // The total counts all matches before paging: with 120 matches, offset 100 and limit 100, the
  // reply has 20 items and a total of 120.
  return { items, total: found.length };
}

/**
 * Object() turns a missing body into an empty object, so the lookup ends in a refusal and not in a
 * type error.
 */
const fileById = (workspace: Workspace, body: unknown): Row =>
  insistFound(findRow(workspace, "file", Object(body).id));

export function readDocument(workspace: Workspace, body: unknown) {
  const file = fileById(workspace, body);
  return { item: { ...documentOf(workspace, file), text: filedAs(workspace, file.id)?.text ?? "" } };
}

/**
 * Changes nothing: searches read the stored text directly, so the answer is simply the document as
 * it stands.
 */
export const reindexDocument = (workspace: Workspace, body: unknown) => ({
  item: documentOf(workspace, fileById(workspace, body)),
});

/** Files the original on its record, and says so in its history. */
function fileDocument(workspace: Workspace, input: Filing, bytes: Uint8Array | undefined) {
  // The checks on model, owner, links and bytes come before the first write, so input that fails
  // them leaves no file behind.
  insistModel(workspace, input.modelDigest);
  const owner = rowAt(workspace, input.owner);
  insistRevision(owner, input.ownerRevision);
  const links = input.links.map((link) => keyOf(rowAt(workspace, link)));
  const { name, category, digest, mime, originalName, size } = input;
  insist(!bytes || (bytes.length === size && sha256(bytes) === digest), "wrong_digest");
  const event = bytes ? "filed" : "linked";
  const file = bytes
    ? addFile(workspace, name, bytes, { id: newRecordId("file"), mime })
    : insistFound(findRow(workspace, "file", input.reuseId));
  // For a reused file this is the only comparison of content: the file named by reuseId must hold
  // the very bytes that the sender described.
  insist(storedFile(workspace, file.id).digest === digest, "wrong_digest");

  // The first owner of a file stays its owner. If a file owned by trip/a is filed again on trip/b
  // with a link to trip/c, trip/a remains the owner and the links gain trip/b and trip/c, each
  // once. Category, text and original name are replaced, while the history grows by one entry.
  const before = filedAs(workspace, file.id);
  const entry = {
    actor: ACCOUNT.label,
    at: new Date().toISOString(),
    event,
    name,
    category,
    digest,
  } as const;
  workspace.state.set("document", file.id, {
    originalName,
    category,
    text: input.text,
    owner: before?.owner ?? keyOf(owner),
    links: [...new Set([...(before ? [...before.links, keyOf(owner)] : []), ...links])],
    audit: [...(before?.audit ?? []), entry],
  } satisfies Filed);
  return { item: documentOf(workspace, file), requestId: input.requestId };
}

export function saveDocument(workspace: Workspace, body: unknown) {
  const { success, data } = filing.safeParse(body);
  // True only if exactly one of the two is given: the bytes themselves or the id of a file that is
  // already here.
  insist(success && (data.reuseId === undefined) !== (data.contentBase64 === undefined));
  const bytes = data.contentBase64 === undefined ? undefined : Buffer.from(data.contentBase64, "base64");
  return fileDocument(workspace, data, bytes);
}

interface Staged {
  input: Filing;
  /** The digest of the bytes, once they are here. */
  uploaded?: string;
}

/** The first of three steps: what the document is. Sent again, it changes nothing. */
export function stageDocument({ state }: Workspace, body: unknown) {
  const { success, data: input } = filing.omit({ reuseId: true, contentBase64: true }).safeParse(body);
  insist(success);
  const earlier = state.get<Staged>("staged", input.requestId);
  // The same request id may come again only with the same content. Since a repeat writes nothing,
  // bytes uploaded in the meantime stay attached.
  insistCurrent(!earlier || JSON.stringify(earlier.input) === JSON.stringify(input), "request_conflict");
  if (!earlier) state.set("staged", input.requestId, { input } satisfies Staged);
  return { requestId: input.requestId };
}

const stagedAs = ({ state }: Workspace, requestId: string): Staged =>
  insistFound(state.get("staged", requestId));

/** The second step: its bytes. */
export function uploadDocument(workspace: Workspace, body: unknown, path: string) {
  const requestId = decodeURIComponent(path.split("/").at(-1)!);
  // Looked up before any bytes are stored, so an upload for an unknown request is refused without
  // leaving a file.
  const { input } = stagedAs(workspace, requestId);
  const { success, data } = z.strictObject({ contentBase64: z.base64().min(1) }).safeParse(body);
  insist(success);
  // Size and digest aren't compared with the staged input yet; fileDocument does that at the last
  // step. Another upload for the same request simply takes the place of this one.
  const uploaded = storeBytes(workspace, Buffer.from(data.contentBase64, "base64"));
  workspace.state.set("staged", requestId, { input, uploaded } satisfies Staged);
  return { requestId };
}

/** The last step makes the record. */
export function finalizeDocument(workspace: Workspace, body: unknown) {
  const { success, data } = z.strictObject({ requestId: text }).safeParse(body);
  insist(success);
  // Guarded by writeOnce here, under the id used for staging, which is why the route table lists
  // this function without its own wrapper.
  return writeOnce(workspace.state, data.requestId, body, () => {
    const { input, uploaded } = stagedAs(workspace, data.requestId);
    insist(uploaded, "nothing_uploaded");
    // The model and the owner's revision are checked only now. If the owner changed after staging,
    // this step is refused.
    return fileDocument(workspace, input, readBytes(workspace, uploaded));
  });
}
