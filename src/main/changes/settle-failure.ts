import { ZolReadError } from "@main/records/zol-read-error";
import type { ChangeGroup } from "@shared/changes/change-proposals";
import { type ApplyRun, addReceipt, committedPages } from "./apply-group";
import { codeOf } from "./change-error";

/** Refusals that a new review can clear, as long as nothing was written. */
const CONFLICTS = new Set([
  "conflict",
  "model-changed",
  "scope-changed",
  "access-denied",
  "readback-conflict",
  "referenced-record",
]);

/** Notes in the proposal what stopped it at this group, and whether anything was written or may have been. */
export async function settleFailure(
  run: ApplyRun,
  selected: ChangeGroup[],
  group: ChangeGroup,
  error: unknown,
): Promise<void> {
  // Undefined when the store can't tell.
  const committed = await committedPages(run, group).catch(() => undefined);
  if (committed) addReceipt(group, { pages: committed });
  const isDefinitive = error instanceof ZolReadError && error.definitive;
  const wroteNothing = isDefinitive || (!group.records && committed === null);
  if (!group.receipt && wroteNothing) delete group.attempted;

  const code = codeOf(error);
  const isConflict = CONFLICTS.has(code) && (isDefinitive || !group.attempted);
  const stopped = isConflict ? "conflicted" : "unresolved";
  group.error = code;
  if (!group.receipt && (isDefinitive || isConflict)) group.refused = true;
  group.status = group.receipt ? "partially-applied" : stopped;
  run.proposal.status = selected.some(({ receipt }) => receipt) ? "partially-applied" : stopped;
}
