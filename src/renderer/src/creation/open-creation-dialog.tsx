/*
 * Draws the open creation either as a single form or as a flow, always with the newest model that
 * has been read. Entity and flow are looked up in that model by key.
 */
import { own } from "@renderer/records/display-value";
import { useZolModel } from "@renderer/records/use-zol-read";
import { useState } from "react";
import { creationFlowsOf } from "./flow/creation-flows";
import { FlowDialog } from "./flow/flow-dialog";
import type { Creation } from "./open-creation";
import { ZolCreateDialog } from "./record-create-dialog";

/** Follows the workspace's model by itself, and keeps the last one while that is read again. */
export function OpenCreationDialog({ creation, onClose }: { creation: Creation; onClose(): void }) {
  const { value: latest, refresh: readModel } = useZolModel(creation.workspaceId);
  const [model, setModel] = useState(creation.model);
  // Set while rendering, so React starts over before the dialog is drawn with the old model. The
  // comparison ends the loop.
  if (latest && latest !== model) setModel(latest);
  // An entity that the newer model lacks stays as it was when the dialog opened.
  const entity = model.entities.find(({ key }) => key === creation.entity.key) ?? creation.entity;
  if (!("flow" in creation))
    return (
      <ZolCreateDialog {...creation} model={model} entity={entity} readModel={readModel} onClose={onClose} />
    );
  const flow = own(creationFlowsOf(model), creation.draft.input.flowId) ?? creation.flow;
  return (
    <FlowDialog
      {...creation}
      model={model}
      entity={entity}
      flow={flow}
      readModel={readModel}
      onClose={onClose}
    />
  );
}
