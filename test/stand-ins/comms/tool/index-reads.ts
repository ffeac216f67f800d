import { readAttention } from "@main/comms/index/attention";
import { readCallShow } from "@main/comms/index/calls";
import { readConnections } from "@main/comms/index/connections";
import { readContext } from "@main/comms/index/context";
import { readConversationPage } from "@main/comms/index/conversation-page";
import { readConversations } from "@main/comms/index/conversations";
import { readFocus } from "@main/comms/index/focus";
import { readGroups } from "@main/comms/index/groups";
import { readIndexStatus } from "@main/comms/index/index-status";
import { readMemoShow } from "@main/comms/index/memo-show";
import { readMemoRows } from "@main/comms/index/memos";
import { readMessageDetail } from "@main/comms/index/message-rows";
import { readPeopleCandidates } from "@main/comms/index/people-candidates";
import { readPerson } from "@main/comms/index/person";
import { readReviews } from "@main/comms/index/reviews";
import { readSearch } from "@main/comms/index/search";
import type { Commands, Fields, Tool } from "./tool";

function explain({ reads }: Tool, { id }: Fields) {
  if (id!.startsWith("call:")) return readCallShow(reads, id!);
  if (!id!.startsWith("memo:"))
    return { schema_version: 1 as const, operation: "detail", item: readMessageDetail(reads, id!) };
  const [item] = readMemoRows(reads, { id });
  if (!item) throw new Error("There is no such recording.");
  return { schema_version: 1 as const, operation: "memos_detail", item };
}

/** The application can read all this itself, and answers the same. */
export const readCommands: Commands = {
  "index status --json": ({ reads }) => ({
    schema_version: 1,
    operation: "index_status",
    index: readIndexStatus(reads),
  }),
  "connections --json": ({ reads }) => readConnections(readIndexStatus(reads)),
  "attention --limit {limit} --json": ({ reads }, { limit }) => readAttention(reads, Number(limit)),
  "focus --by situation --limit {limit} --json": ({ reads }, { limit }) => readFocus(reads, Number(limit)),
  "group list --limit {limit} --json": ({ reads }, { limit }) => ({
    schema_version: 1,
    operation: "groups",
    items: readGroups(reads, Number(limit)),
  }),
  "group review --limit {limit} --json": ({ reads }, { limit }) => readReviews(reads, Number(limit)),
  "people-candidates --limit {limit} --json": ({ reads }, { limit }) =>
    readPeopleCandidates(reads, Number(limit)),
  "conversations --limit 100 [--cursor {cursor}] --json": ({ reads }, fields) =>
    readConversations(reads, fields),
  "conversation {id} --limit {limit} [--cursor {cursor}] --json": ({ reads }, { id, cursor, limit }) =>
    readConversationPage(reads, id!, { cursor, limit: Number(limit) }),
  "calls show {id} --json": ({ reads }, { id }) => readCallShow(reads, id!),
  "memos show {id} --json": ({ reads }, { id }) => readMemoShow(reads, id!),
  "explain {id} --json": explain,
  "context show {id} --limit {limit} --json": ({ reads }, { id, limit }) =>
    readContext(reads, id!, Number(limit)),
  "person {id} --limit {limit} --json": ({ reads }, { id, limit }) => readPerson(reads, id!, Number(limit)),
  "indexed-search {query} --limit 100 --json": ({ reads }, { query }) => readSearch(reads, query!),
};
