import { binding } from "@shared/records/model-binding";
import { emptyLeg } from "@shared/records/trip-creation";
import type { CreateFlowInput, CreationFlow, FlowDraft } from "@shared/records/zol-create-flow";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { handlerOf } from "./flow-validation";

interface NewDraft {
  model: ZolModel;
  entity: ZolEntity;
  flowId: string;
  flow: CreationFlow;
  /** Laid over the defaults of the model. */
  values: CreateFlowInput["values"];
}

/** What a draft says. Its rows have keys of their own in each. */
export const draftText = ({ input: { requestId: _, ...input } }: FlowDraft): string =>
  JSON.stringify(input, (name, value) => (name === "key" ? undefined : value));

/** The draft that a flow starts with. Its request id stays the same until the record is there. */
export function newDraft({ model, entity, flowId, flow, values }: NewDraft): FlowDraft {
  const shown = flow.steps.flatMap((step) => (step.kind === "fields" ? step.fields : []));
  const defaults = Object.entries(entity.creation?.defaults ?? {}).filter(([key]) => shown.includes(key));
  const operations = flow.steps.flatMap((step) => {
    const handler = handlerOf(step);
    return handler ? [[step.id, handler === "trip-route" ? [emptyLeg()] : []]] : [];
  });
  return {
    step: 0,
    updatedAt: Date.now(),
    input: {
      requestId: crypto.randomUUID(),
      flowId,
      entity: entity.key,
      modelDigest: model.modelDigest,
      blueprint: binding(model),
      values: { ...Object.fromEntries(defaults), ...values },
      related: {},
      operations: Object.fromEntries(operations),
    },
  };
}
