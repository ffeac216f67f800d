import type { ZolCreateControlsProps } from "../new-record";
import { RecordCreateControls } from "../record-create-controls";
import { creationFlowsOf } from "./creation-flows";
import { ZolFlowControls } from "./zol-flow-controls";

/** The ways to create a record of an entity, and to go on with what was begun. */
export function ZolCreateControls(props: ZolCreateControlsProps) {
  const { workspaceId, model, entity } = props;
  const flows = entity.creation ? Object.entries(creationFlowsOf(model)) : [];
  const [flowId, flow] = flows.find(([, each]) => each.entity === entity.key) ?? [];
  return flowId !== undefined && flow ? (
    <ZolFlowControls key={workspaceId} {...props} flowId={flowId} flow={flow} />
  ) : (
    <RecordCreateControls {...props} />
  );
}
