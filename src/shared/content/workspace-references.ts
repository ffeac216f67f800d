// The page checks these too, and of this form of zod it loads only what is used.
import { accepts, boundedText, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { contentId, localId } from "./content-id";

export const MAX_LABEL_LENGTH = 240;

const idPart = boundedText(500, 1);
const empty = z.literal("");

/** For the schemas of records that hold such a reference. */
export const zolReference = z.strictObject({
  authority: z.literal("zol"),
  authorityId: idPart,
  workspaceId: idPart,
  entity: idPart,
  recordId: idPart,
});

/** Names one record of a hosted model. */
export type ZolReference = z.infer<typeof zolReference>;

export const validZolReference = accepts(zolReference);

/** Two references name the same record exactly when their identities are equal. */
export function zolIdentity({ authorityId, workspaceId, entity, recordId }: ZolReference): string {
  return JSON.stringify([authorityId, workspaceId, entity, recordId]);
}

const localTarget = {
  authority: z.literal("workspace-content"),
  /** The id of the store that holds the target, which is not the id of a registered workspace. */
  workspaceId: localId,
  itemId: localId,
  targetKind: z.enum(["page", "file", "section", "block"]),
  /** Empty unless the target is a section or a block. */
  blockId: z.string(),
  /** 0 follows the current revision. */
  revision: wholeFrom(0),
  authorityId: z.exactOptional(empty),
  entity: z.exactOptional(empty),
};

const recordTarget = {
  authority: z.literal("zol"),
  authorityId: idPart,
  workspaceId: idPart,
  entity: idPart,
  itemId: idPart,
  targetKind: z.literal("record"),
  blockId: empty,
  revision: z.literal(0),
};

/** How a page shows a reference. */
const display = {
  label: boundedText(MAX_LABEL_LENGTH),
  view: z.enum(["inline", "card", "embed"]),
};

const blockFitsKind = ({ targetKind, blockId }: { targetKind: string; blockId: string }) =>
  targetKind === "page" || targetKind === "file" ? blockId === "" : contentId(blockId);

const localReference = z.strictObject(localTarget).check(z.refine(blockFitsKind));

const contentReference = z.discriminatedUnion("authority", [localReference, z.strictObject(recordTarget)]);

/** A reference inside a page. */
export const shownReference = z.discriminatedUnion("authority", [
  z.strictObject({ ...localTarget, ...display }).check(z.refine(blockFitsKind)),
  z.strictObject({ ...recordTarget, ...display }),
]);

export type LocalReference = z.infer<typeof localReference>;

/** Addresses anything that a page can point at. */
export type ContentReference = z.infer<typeof contentReference>;
export type ShownReference = z.infer<typeof shownReference>;

const validTarget = accepts(contentReference);
const validShownTarget = accepts(shownReference);

/** `shown` asks for the label and the view that a reference inside a page has; elsewhere they are refused. */
export function validReference(value: unknown, shown?: false): value is ContentReference;
export function validReference(value: unknown, shown: boolean): value is ShownReference;
export function validReference(value: unknown, shown = false): boolean {
  return shown ? validShownTarget(value) : validTarget(value);
}

/** As it stands within a text. */
export const shownInline = (reference: ContentReference, label: string): ShownReference => ({
  ...reference,
  label: label.slice(0, MAX_LABEL_LENGTH),
  view: "inline",
});

/** Without label and view, and with the keys in one order, so that its JSON text can serve as a key. */
export function referenceIdentity(reference: ContentReference): ContentReference {
  const { workspaceId, itemId, blockId, revision } = reference;
  if (reference.authority === "zol") {
    const { authority, authorityId, entity, targetKind } = reference;
    return { authority, authorityId, entity, workspaceId, itemId, targetKind, blockId: "", revision: 0 };
  }
  const { authority, targetKind } = reference;
  return { authority, workspaceId, itemId, targetKind, blockId, revision };
}

export function zolContentReference(reference: ZolReference): ContentReference {
  const { authority, authorityId, workspaceId, entity, recordId } = reference;
  return {
    authority,
    authorityId,
    workspaceId,
    entity,
    itemId: recordId,
    targetKind: "record",
    blockId: "",
    revision: 0,
  };
}

export function zolRecordReference(reference: ContentReference): ZolReference {
  if (reference.authority === "zol") {
    const { authority, authorityId, workspaceId, entity, itemId } = reference;
    const record = { authority, authorityId, workspaceId, entity, recordId: itemId };
    if (validZolReference(record)) return record;
  }
  throw new Error("invalid reference");
}

/** Half a character has no encoding. */
const encoded = (text: string) => encodeURIComponent(text.replace(/\p{Cs}/gu, "\ufffd"));

/** The target of a Markdown link. Only pages of this application understand the scheme. */
export function referenceURL(reference: ContentReference): string {
  const { workspaceId, itemId, targetKind, blockId, revision } = reference;
  if (reference.authority === "zol") {
    const path = [reference.authorityId, workspaceId, reference.entity, itemId];
    return `oru-content://zol/${path.map(encoded).join("/")}`;
  }
  const path = [workspaceId, itemId].map(encodeURIComponent).join("/");
  const query = `kind=${targetKind}&block=${encodeURIComponent(blockId)}&revision=${revision}`;
  return `oru-content://reference/${path}?${query}`;
}
