import { ensure } from "@main/records/zol-read-error";
import { validZolReference, type ZolReference } from "@shared/content/workspace-references";
import { validLibraryQuery } from "@shared/records/travel-library";
import { validOperationRead } from "@shared/records/zol-operations";
import { jsonLength } from "@shared/util/shapes";
import { presentState } from "./present-state";
import type { ReadOperation } from "./read-binding";
import { MAX_REPLY_LENGTH, textWindow } from "./text-window";

const TEXT_TYPE = /^(text\/|application\/(json|xml))/;

function referenceOf({ reference }: Record<string, unknown>): ZolReference {
  ensure(validZolReference(reference));
  return reference;
}

export const query: ReadOperation = ({ records }, { workspaceId }, args) =>
  records.query(workspaceId, args.query, { isPatient: true });

export const record: ReadOperation = async ({ records }, { workspaceId }, args) =>
  records.record(workspaceId, referenceOf(args));

export const view: ReadOperation = async ({ records }, { workspaceId }, args) => {
  ensure(validOperationRead(args.view));
  const state = await records.operationRead(workspaceId, args.view);
  return jsonLength(state) > MAX_REPLY_LENGTH ? presentState(state) : state;
};

export const library: ReadOperation = async ({ destinations }, { workspaceId }, args) => {
  const reference = referenceOf(args);
  ensure(validLibraryQuery(args.query));
  return destinations.library(workspaceId, { reference, query: args.query });
};

export const destination: ReadOperation = async ({ destinations }, { workspaceId }, args) =>
  destinations.read(workspaceId, referenceOf(args), true);

/** The text of a file record; other files only by name. */
export const file: ReadOperation = async ({ records }, { workspaceId }, args) => {
  const reference = referenceOf(args);
  const { name, mime, bytes, modelDigest, checkedAt } = await records.file(workspaceId, reference);
  const text = TEXT_TYPE.test(mime) ? textWindow(Buffer.from(bytes, "base64").toString("utf8")) : null;
  return {
    source: reference,
    modelDigest,
    checkedAt,
    name,
    mime,
    body: text?.shown ?? null,
    truncated: typeof text?.nextOffset === "number",
  };
};
