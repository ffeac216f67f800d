/*
 * Answers hosted requests in memory: a path is cut to its route, recorded, and handed to the
 * function that a table holds for it. Commands leave a receipt under their request id, which the
 * receipt route reads back. The table, the request log and the receipts are handed out themselves
 * rather than as copies, so a test can change an answer between two calls and the next request
 * meets it.
 */
import { HostedError } from "@main/hosted/hosted-error";
import type { HostedRoute } from "@main/records/client/hosted-exchange";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { RECORD_WORKSPACE, recordReference } from "@test/support/records/records";
import { model } from "./record-server";

const connection: HostedConnection = {
  binding: {
    origin: "https://service.example",
    accountId: "ada",
    workspaceId: "household",
    contentAuthorityId: "content",
    visibility: "agency",
  },
  workspaceName: "The Examples",
  capabilities: [],
  storageAvailable: true,
  checkedAt: null,
  availability: "connected",
  zol: RECORD_WORKSPACE,
};

type Answering = (body: Record<string, unknown>) => unknown;

/** A hosted household, which carries a command out once for each request id. */
export function createHousehold() {
  const requests: { route: string; body: unknown }[] = [];
  const receipts = new Map<unknown, object>();

  function commit(body: Record<string, unknown>) {
    const { type, requestId, expectedRevision, recordId = "record-1" } = body;
    const known = receipts.get(requestId);
    // A repeat gets a copy of the first receipt, whatever else its body says, and the stored one
    // keeps replayed as false.
    if (known) return { ...known, replayed: true };
    const entity = String(type).startsWith("travel.") ? "personal_trip" : "note";
    // The revision is counted up from what the command expected, so "3" gives 4, and it isn't
    // compared with any stored revision.
    const receipt = {
      format: "family-command-receipt/1",
      requestId,
      commandType: type,
      status: "committed",
      revision: Number(expectedRevision) + 1,
      auditId: "audit-1",
      createdAt: "2026-01-02T03:04:05Z",
      replayed: false,
      reference: recordReference(entity, String(recordId)),
    };
    receipts.set(requestId, receipt);
    return receipt;
  }

  const answers: Record<string, Answering> = {
    "/model": () => ({
      ...model,
      queries: [
        ...model.queries,
        { id: "household:all", label: "Home", entity: "trip", contextEntity: null },
      ],
      writer: { format: "family-writer/1", writable: true, sourceCapturedAt: null },
    }),
    "/family/commands": commit,
    "/family/commands/receipt": ({ requestId }) => {
      const receipt = receipts.get(requestId);
      if (!receipt) throw new HostedError("invalid", 404);
      return receipt;
    },
  };

  const hosted: HostedRoute = {
    descriptor: async () => connection,
    identity: async () => hostedIdentity(connection.binding),
    generation: () => 0,
    async request(_id, path, body = {}) {
      const route = path.replace("/api/v1/oru/zol", "");
      // Recorded before the lookup, so that a request without an answer is counted as well.
      requests.push({ route, body });
      const answer = answers[route];
      if (!answer) throw new HostedError("invalid", 404);
      return answer(body as Record<string, unknown>);
    },
  };

  return {
    hosted,
    answers,
    requests,
    receipts,
    commit,
    sent: (route: string) => requests.filter((request) => request.route === route),
  };
}
