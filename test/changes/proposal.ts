/*
 * Builds change groups and proposals for tests from fixed defaults. The given fields are spread
 * last, so each replaces its default whole, nested lists included.
 */
import type { ChangeGroup, ChangeProposal } from "@shared/changes/change-proposals";
import { recordReference } from "@test/support/records/records";

/** A group, named by its id, that renames one client. */
export const changeGroup = (id: string, fields: Partial<ChangeGroup> = {}): ChangeGroup => ({
  id,
  title: id,
  dependsOn: [],
  changes: [
    {
      kind: "record",
      id: `change-${id}`,
      action: "update",
      reference: recordReference("client", id),
      values: { name: "New" },
    },
  ],
  status: "drafted",
  diffs: [
    {
      id: `record:${id}`,
      kind: "record",
      label: `Client ${id}`,
      before: { name: "Old" },
      after: { name: "New" },
    },
  ],
  ...fields,
});

/**
 * The digest is a fixed word and isn't computed from the groups, so a test that changes them can
 * still expect the same approval.
 */
export const changeProposal = (
  groups: ChangeGroup[],
  fields: Partial<ChangeProposal> = {},
): ChangeProposal => ({
  version: 1,
  id: "p",
  workspaceId: "ws",
  contentAuthority: "",
  contentRoot: "",
  connection: "",
  revision: 1,
  title: "One more night",
  createdAt: 0,
  updatedAt: 0,
  status: "drafted",
  groups,
  digest: "digest",
  ...fields,
});
