import type { FeedbackKind, GroceryDraft, GrocerySources, GroceryState } from "@morlex/planning";
import type { GroceryReply } from "@shared/records/record-replies";

export type GrocerySnapshot = GroceryReply;

/** A command's own fields. The state it was built on and its request id are added when it is sent. */
export type GroceryCommand =
  | { type: "initialize"; start: string }
  | { type: "save-week"; week: string; draft: GroceryDraft }
  | { type: "accept-week"; week: string }
  | { type: "sources"; sources: GrocerySources }
  | { type: "stock"; name: string; unit: string; onHand: number | null; inbound: number | null }
  | { type: "feedback"; week: string; note: string; kind?: FeedbackKind; itemId?: string };

type Right = "canWrite" | "canApprove" | "canImport";

const RIGHTS: Record<GroceryCommand["type"], Right> = {
  initialize: "canWrite",
  "save-week": "canWrite",
  "accept-week": "canApprove",
  sources: "canImport",
  stock: "canWrite",
  feedback: "canWrite",
};

export const mayCommand = (snapshot: GrocerySnapshot, type: GroceryCommand["type"]) => snapshot[RIGHTS[type]];

/** A read that started during a command can bring what stood before it. Another household's plan counts anew. */
export function newerSnapshot(held: GrocerySnapshot | null, read: GrocerySnapshot): GrocerySnapshot {
  const isOvertaken =
    held?.authorityId === read.authorityId &&
    held.workspaceId === read.workspaceId &&
    held.state.revision > read.state.revision;
  return isOvertaken ? held : read;
}

export const weekOf = ({ weeks }: GroceryState, start: string) => weeks.find((week) => week.start === start);
