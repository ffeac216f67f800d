/*
 * Finds a flow's declaration in the model's blueprint and sets up pages for the records that the
 * flow created. Pages are made one after another, and a store's refusal ends the loop but comes
 * back as a result to retry, while a changed scope or a failed record read is thrown.
 */
import { hostedStoreRefusal } from "@main/content/content-error";
import type { CreatedFlow } from "@shared/records/pending-writes";
import { autoCreateRecordPages } from "@shared/records/workspace-experience";
import type { CreationFlow } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { PageRefusal, provisionPages } from "../page-writes";
import type { WorkspaceScope } from "../workspace-scope";
import { ZolReadError } from "../zol-read-error";

/** The flow as the model's blueprint declares it, if the application can follow that. */
export function creationFlowOf({ blueprint }: ZolModel, flowId: string): CreationFlow | undefined {
  // The own-property check keeps a flow id such as "constructor" from finding something inherited.
  const flows = blueprint?.status === "ready" ? blueprint.effective.creationFlows : undefined;
  return flows && Object.hasOwn(flows, flowId) ? flows[flowId] : undefined;
}

/** Sets up the pages of what a flow created, the main record first. What a store refuses can be tried again. */
export async function setUpFlowPages(
  { store, ensureSame }: WorkspaceScope,
  model: ZolModel,
  flowId: string,
  records: ZolRecord[],
): Promise<Omit<CreatedFlow, "record">> {
  const [main] = records;
  const isPageRequired = creationFlowOf(model, flowId)?.page === "required";
  // A required page concerns the main record alone; the others get pages only where the model
  // creates them for their entity.
  const withPages = records.filter(
    (record) => (record === main && isPageRequired) || autoCreateRecordPages(model, record.reference.entity),
  );
  let pageId: string | null = null;
  try {
    for (const record of withPages) {
      await ensureSame();
      const id = await provisionPages(store, model, record, true);
      if (record === main) pageId = id;
    }
    return { pageId, pageSetup: "complete" };
  } catch (error) {
    // A scope that changed meanwhile takes precedence over the store's error, which then says
    // nothing about the present connection.
    await ensureSame();
    if (error instanceof PageRefusal) {
      // If the main record's page was made and a later one refused, the answer still carries the
      // main page's id.
      return { pageId, pageSetup: "retry", pageError: error.code, trashedPageId: error.trashedPageId };
    }
    if (error instanceof ZolReadError) throw error;
    return { pageId, pageSetup: "retry", pageError: hostedStoreRefusal(error) };
  }
}
