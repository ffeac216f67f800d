import { contentErrorCode } from "@main/content/content-error";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { ReferenceResolution } from "@shared/content/types";
import { referenceIdentity, validReference } from "@shared/content/workspace-references";

const MAX_KEPT = 500;

/**
 * What references led to when that could last be read. It stands in for the answer while the service is away, as long as
 * the connections are the very same: nobody sees what they have lost their access to.
 */
export function createLastResolutions({ generation }: Pick<ZolReadService, "generation">) {
  const last = new Map<string, ReferenceResolution>();

  return async (
    workspaceId: string,
    reference: unknown,
    resolve: () => Promise<ReferenceResolution>,
  ): Promise<ReferenceResolution> => {
    const target = validReference(reference) ? referenceIdentity(reference) : null;
    const keyNow = () =>
      JSON.stringify([
        workspaceId,
        generation(workspaceId),
        generation(PERSONAL_CONTENT_WORKSPACE_ID),
        target,
      ]);
    const key = keyNow();
    try {
      const resolved = await resolve();
      last.delete(key);
      last.set(key, resolved);
      const [oldest] = last.keys();
      if (oldest !== undefined && last.size > MAX_KEPT) last.delete(oldest);
      return resolved;
    } catch (error) {
      if (contentErrorCode(error) !== "offline") throw error;
      return last.get(keyNow()) ?? { state: "unavailable" };
    }
  };
}
