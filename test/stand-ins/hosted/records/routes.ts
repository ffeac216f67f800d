/*
 * Directs requests for records to the functions that answer them. answerRecords picks a route by
 * method and path, runs it and adds the model's envelope to the reply. Most routes that write are
 * wrapped in once, which ties the change to the request id in the body; the others are listed
 * bare.
 */
import type { Call } from "../exchange";
import { readGroceries, runGroceryCommand } from "../family/groceries";
import { answerFamily } from "../family/routes";
import { writeOnce } from "../idempotency";
import { readLibrary, readPlaceKnowledge } from "../library/knowledge";
import { envelopeOf, modelOf } from "../model/model";
import { readWorkspace, runOperation } from "../operations/operations";
import { insist, Refusal } from "../refusal";
import type { Workspace } from "../service";
import { applyChanges, preflightChanges, prepareChanges } from "./change-sets";
import { createFlow } from "./create-flow";
import {
  finalizeDocument,
  listDocuments,
  readDocument,
  reindexDocument,
  saveDocument,
  stageDocument,
  uploadDocument,
} from "./documents";
import { readFileRecord } from "./files";
import { queryRecords } from "./queries";
import { replyRecord, rowAt } from "./records";
import { createRecord, editRecord, runCommand } from "./writes";

/**
 * The path is handed on as it came, for uploadDocument, which takes its request id from the end of
 * it.
 */
type RecordRoute = (workspace: Workspace, body: unknown, path: string) => object;

/** A change that is made once, whatever becomes of its reply. */
const once =
  (write: (workspace: Workspace, body: unknown) => object): RecordRoute =>
  (workspace, body) => {
    // Object() lets a missing body through to the check below, which refuses it for want of a
    // request id.
    const { requestId } = Object(body);
    insist(typeof requestId === "string" && requestId !== "");
    // The body goes along with the id, and the write itself is passed as a function, so that
    // writeOnce decides whether it runs.
    return writeOnce(workspace.state, requestId, body, () => write(workspace, body));
  };

const read: RecordRoute = (workspace, body) => {
  // What is left over after these three names is the query itself, so queryRecords never sees
  // them.
  const { operation, reference, id, ...query } = Object(body);
  if (operation === "query") return queryRecords(workspace, query);
  if (operation === "record") {
    return { record: replyRecord(workspace, rowAt(workspace, reference)), checkedAt: Date.now() };
  }
  if (operation === "file") return readFileRecord(workspace, id);
  throw new Refusal(422, "unknown_operation");
};

/**
 * Keys are the method, a space and the path. A new route that writes belongs in once unless it
 * handles repeats itself, as stageDocument and finalizeDocument do.
 */
const ROUTES: Record<string, RecordRoute> = {
  "GET /model": modelOf,
  "POST /read": read,
  "POST /create": once(createRecord),
  "POST /edit": once(editRecord),
  "POST /command": once(runCommand),
  "POST /create-flow": once(createFlow),
  "POST /changes/prepare": prepareChanges,
  "POST /changes/preflight": preflightChanges,
  "POST /changes/apply": applyChanges,
  "POST /documents/list": listDocuments,
  "POST /documents/read": readDocument,
  "POST /documents/save": once(saveDocument),
  "POST /documents/stage": stageDocument,
  "POST /documents/upload/*": uploadDocument,
  "POST /documents/finalize": finalizeDocument,
  "POST /documents/reindex": reindexDocument,
  "POST /workspace-read": readWorkspace,
  "POST /workspace-command": once(runOperation),
  "GET /groceries": readGroceries,
  "POST /groceries/command": once(runGroceryCommand),
  "POST /place-library": readLibrary,
  "POST /place-knowledge": readPlaceKnowledge,
};

/** Answers a request for records; the path is what follows the listener's base. */
export function answerRecords(workspace: Workspace, { method, body }: Call, path: string) {
  // Family paths have their own table and are taken out first, but only for POST; with another
  // method they go on to the lookup below.
  if (path.startsWith("/family/") && method === "POST") return answerFamily(workspace, path, body);
  const route = ROUTES[`${method} ${path.replace(/(?<=^\/documents\/upload\/).+/, "*")}`];
  if (!route) throw new Refusal(404, "not_found");
  const reply = route(workspace, body, path);
  // The model is read after the route has run, and the envelope is spread last, so its fields win
  // over any of the same name in the reply.
  return { ...reply, ...envelopeOf(workspace, modelOf(workspace).modelDigest) };
}
