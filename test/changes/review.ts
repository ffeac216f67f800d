import { createChangeProposalService } from "@main/changes/change-proposal-service";
import type { ChangeServices } from "@main/changes/change-scope";
import type { ChangeProposal, ChangeSelection, ProposedChange } from "@shared/changes/change-proposals";
import { onLiveData } from "@shared/changes/remaining-groups";
import type { ZolReference } from "@shared/content/workspace-references";
import { createStore } from "@test/support/content-store";
import { connectRecords } from "@test/support/hosted-records";
import { tempDir } from "@test/support/sandbox";
import { vi } from "vitest";

/** The signed-in workspace "ws", with a store on this machine and a place for proposals. */
export async function createReview() {
  const connection = await connectRecords();
  const content = createStore();
  const services = {
    directory: tempDir("data"),
    stores: { store: () => content.store },
    records: connection.records,
    changed: vi.fn<(workspaceId: string) => void>(),
  } satisfies ChangeServices;
  /** The host after a restart, on the same folder. */
  const open = (other: Partial<ChangeServices> = {}) =>
    createChangeProposalService({ ...services, ...other });
  const changes = open();

  return {
    ...connection,
    content,
    services,
    open,
    changes,
    /** Drafts one group for each list of changes. */
    draft: (...groups: ProposedChange[][]) =>
      changes.prepare("ws", {
        title: "Proposal",
        groups: groups.map((list, index) => ({
          id: `group-${index}`,
          title: `Group ${index}`,
          dependsOn: [],
          changes: list,
        })),
      }),
    /** Drafts the same changes anew, as the page asks for it. */
    refresh: ({ id, revision, title, groups }: ChangeProposal) =>
      changes.prepare("ws", {
        title,
        proposalId: id,
        expectedRevision: revision,
        groups: onLiveData(groups),
      }),
    /** A record's row as the service has it. */
    async row({ entity, recordId }: Pick<ZolReference, "entity" | "recordId">) {
      const { records } = await connection.service.state();
      return records.find((row) => row.entity === entity && row.id === recordId);
    },
  };
}

/** What the page sends when the user approves these groups, or all. */
export const approvalOf = (
  { id, revision, digest, groups }: ChangeProposal,
  chosen = groups.map((group) => group.id),
): ChangeSelection => ({ id, revision, digest, groups: chosen });

export const newClient = (id: string, name: string): ProposedChange => ({
  kind: "record",
  id,
  action: "create",
  entity: "client",
  values: { name },
});

export const newPage = (id: string, fields: object = {}): ProposedChange => ({
  kind: "page",
  id: `new-${id}`,
  action: "create",
  pageId: id,
  title: id,
  ...fields,
});
