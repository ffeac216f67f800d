import type { ZolReference } from "@shared/content/workspace-references";
import type { OperationAction, OperationState } from "@shared/records/zol-operations";
import type { ZolResult } from "@shared/records/zol-result";

interface MoneyWrite {
  reference: ZolReference;
  revision: string;
  modelDigest: string;
  requestId: string;
  action: OperationAction;
  /** Throws when an entry can't be right. */
  values(): Record<string, unknown>;
}

/** Sends what was typed. When that can't be right nothing goes out, and the dialog lets the user correct it. */
export async function writeMoney(
  workspaceId: string,
  { values: build, ...request }: MoneyWrite,
): Promise<ZolResult<OperationState>> {
  let values: Record<string, unknown>;
  try {
    values = build();
  } catch {
    return { ok: false, error: "invalid", definitive: true };
  }
  return oruDesktop.zol.operation(workspaceId, { kind: "travel-operations", ...request, values });
}
