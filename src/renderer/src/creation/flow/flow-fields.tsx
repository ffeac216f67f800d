import { own } from "@renderer/records/display-value";
import { feeCurrency } from "@renderer/travel/money/commercial/fee-money";
import type { CreateFlowInput } from "@shared/records/zol-create-flow";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { earliestDay } from "../earliest-day";
import { RecordField } from "../record-field";
import { isEmailField } from "./flow-validation";

interface FlowFieldsProps {
  workspaceId: string;
  model: ZolModel;
  entity: ZolEntity | undefined;
  /** The keys of the fields; those that the entity lacks are skipped. */
  fields: string[];
  values: CreateFlowInput["values"];
  change(key: string, value: string | boolean): void;
  /** Begins the id of each control. */
  prefix: string;
}

/** The controls for some fields of one record. */
export function FlowFields({ workspaceId, model, entity, fields, values, change, prefix }: FlowFieldsProps) {
  return fields.map((key) => {
    const field = entity && own(entity.fields, key);
    return (
      field && (
        <RecordField
          key={key}
          id={`${prefix}-${key}`}
          workspaceId={workspaceId}
          model={model}
          field={field}
          value={own(values, key)}
          currency={feeCurrency(values, model.currency)}
          min={earliestDay(key, values)}
          onChange={(value) => change(key, value)}
          allowCreate={false}
          email={isEmailField(key)}
        />
      )
    );
  });
}
