import type { CreationFlow } from "@shared/records/zol-create-flow";
import type { ZolModel } from "@shared/records/zol-model";

/** The flows that the workspace's blueprint declares, by their ids. */
export function creationFlowsOf({ blueprint }: ZolModel): Record<string, CreationFlow> {
  return (blueprint?.status === "ready" && blueprint.effective.creationFlows) || {};
}
