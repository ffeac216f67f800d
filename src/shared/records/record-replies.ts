import type { GroceryState } from "@morlex/planning";
import type { OperationState } from "./zol-operations";
import type { ZolRecord } from "./zol-record";

/** Which model an answer of the record service belongs to. */
export interface ZolEnvelope {
  protocol: "zol-desktop/1";
  authorityId: string;
  workspaceId: string;
  modelDigest?: string;
}

export interface QueryReply extends ZolEnvelope {
  rows: ZolRecord[];
  total: number;
  checkedAt: number;
  /** Nothing has the whole text of the search: the rows have each of its words. */
  isByWords?: true;
}

export interface RecordReply extends ZolEnvelope {
  record: ZolRecord;
  checkedAt?: number;
}

export interface FileReply extends ZolEnvelope {
  name: string;
  mime: string;
  /** In base64. */
  bytes: string;
  checkedAt?: number;
}

/** The answer to a write names the request that it settles. */
export interface WriteReply extends ZolEnvelope {
  requestId: string;
  record: ZolRecord;
}

export interface CreateFlowReply extends WriteReply {
  created: ZolRecord[];
}

export type OperationReply = ZolEnvelope & OperationState;

export interface GroceryReply extends ZolEnvelope {
  state: GroceryState;
  canWrite: boolean;
  canApprove: boolean;
  canImport: boolean;
}
