/*
 * Reads the state of a workspace's record schema, or prepares and carries forward a proposal to
 * change it. One function serves every action: it checks the input, picks the client's request or
 * write, and accepts only an answer whose models belong to the credential's workspace. After an
 * accepted change it calls schemaChanged.
 */
import {
  type SchemaAction,
  type SchemaProposal,
  type SchemaState,
  validSchemaInput,
  validSchemaProposal,
  validSchemaState,
} from "@shared/records/schema-proposals";
import { isObject } from "@shared/util/guards";
import { ensure } from "../zol-read-error";
import type { ZolClient } from "./zol-client";

type SchemaChangeAction = Exclude<SchemaAction, "state">;
export type SchemaChangeNotice = (workspaceId: string, action: SchemaChangeAction) => void;

/** Reading and changing the record schema itself, which only a local record server offers. */
export function schemaActions({ request, write, credential }: ZolClient, schemaChanged: SchemaChangeNotice) {
  function schema(workspaceId: string, action: "state", input: unknown): Promise<SchemaState>;
  function schema(workspaceId: string, action: SchemaChangeAction, input: unknown): Promise<SchemaProposal>;
  async function schema(workspaceId: string, action: SchemaAction, input: unknown) {
    ensure(validSchemaInput(action, input));
    // The models are compared with the credential's workspaceId, not with the parameter of the
    // same name, which only selects the workspace in this application.
    const { hostedConnectionId, workspaceId: workspaceKey } = await credential(workspaceId);
    ensure(hostedConnectionId === undefined, "unsupported");
    const send = action === "state" ? request : write;
    const { value } = await send(workspaceId, `/schema/${action}`, input);
    if (action === "state") {
      ensure(isStateOf(workspaceKey, value));
      return value;
    }
    ensure(validSchemaProposal(value) && value.model.workspaceKey === workspaceKey);
    // A prepared proposal is new, so there is nothing to compare it with; the other actions must
    // answer with the id, revision and digest that were sent.
    ensure(action === "prepare" || isSelectionOf(value, input));
    schemaChanged(workspaceId, action);
    return value;
  }

  return { schema };
}

function isStateOf(workspaceKey: string, value: unknown): value is SchemaState {
  if (!validSchemaState(value)) return false;
  const { current, selected, drafts, proposal } = value;
  const shown = [current, selected, ...drafts, ...(proposal ? [proposal] : [])];
  return shown.every(({ model }) => model.workspaceKey === workspaceKey);
}

/** Whether the input names exactly this revision of the proposal. */
const isSelectionOf = ({ id, revision, digest }: SchemaProposal, input: unknown) =>
  isObject(input) && input.id === id && input.revision === revision && input.digest === digest;
