/*
 * Stands in for the connection service with two maps in memory. `connect` and `disconnect` change
 * the descriptor of an id and move its generation on, so code that compares generations notices
 * both. A content request is copied through JSON, recorded in `sent` and then answered by a mock
 * that a test can replace.
 */
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import type { HostedBinding, HostedConnection } from "@shared/hosted/hosted-workspace";
import { vi } from "vitest";
import { contentSnapshot } from "./content";

export const hostedBinding = (contentAuthorityId: string, fields: Partial<HostedBinding> = {}) =>
  ({
    origin: "https://service.example",
    accountId: "account",
    workspaceId: `hosted-${contentAuthorityId}`,
    contentAuthorityId,
    visibility: "agency",
    ...fields,
  }) satisfies HostedBinding;

/** What a content operation answers; the snapshot is that of the asked store unless a test says otherwise. */
type Answer = (method: string, args: unknown[], authorityId: string) => unknown;

/** Sign-ins without a service. Whatever is sent lands in `sent`. */
export function createFakeConnections() {
  const descriptors = new Map<string, HostedConnection>();
  const generations = new Map<string, number>();
  const answer = vi.fn<Answer>((_method, _args, authorityId) => ({
    ok: true,
    value: contentSnapshot({ contentWorkspaceId: authorityId, root: "theirs", workspaceId: "theirs" }),
  }));
  const sent: { path: string; write: boolean; args: unknown[] }[] = [];
  const generation = (id: string) => generations.get(id) ?? 0;
  // Generations outlive `disconnect`: a new id that connects, disconnects and connects again goes
  // 1, 2, 3, so no number comes back for another sign-in.
  const move = (id: string) => generations.set(id, generation(id) + 1);

  const connections = {
    generation,
    descriptor: async (id) => descriptors.get(id) ?? null,
    contentRequest: async (_id, path, body, write) => {
      // As it travels.
      const { method, args, authorityId } = JSON.parse(JSON.stringify(body));
      // Recorded before the answer is made, so a request whose answer throws is still in `sent`.
      // The JSON copy has lost properties that were undefined.
      sent.push({ path, write, args });
      return answer(method, args, authorityId);
    },
  } satisfies Partial<HostedConnectionService>;

  return {
    hosted: connections as unknown as HostedConnectionService,
    sent,
    answer,
    move,
    connect(id: string, binding: HostedBinding, personal?: HostedBinding) {
      move(id);
      descriptors.set(id, { binding, personal } as HostedConnection);
    },
    disconnect(id: string) {
      move(id);
      descriptors.delete(id);
    },
  };
}
