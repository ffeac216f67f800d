import type { ZolCreateInput } from "@shared/records/zol-create";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { RecordCreateControls } from "../record-create-controls";
import { creationFlowsOf } from "./creation-flows";
import { ZolFlowControls } from "./zol-flow-controls";

/** The record that the new one will belong to: the client of a trip, say. */
export interface CreationContext {
  /** The new record's field that points to it. */
  field: string;
  id: string;
  title: string;
}

export interface ZolCreateControlsProps {
  workspaceId: string;
  /** The workspace's name. */
  name: string;
  model: ZolModel;
  /** What to create; an entity that can't be created shows nothing. */
  entity: ZolEntity;
  initialValues?: ZolCreateInput["values"];
  context?: CreationContext;
  /** The words on the button. */
  label?: string;
  /** Quiet, inside another form. */
  compact?: boolean;
  onCreated?(record: ZolRecord): void;
  /** Whether the new record's page opens; it does by default. */
  navigateOnCreated?: boolean;
}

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
