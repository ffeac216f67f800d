import type { RecordChange } from "@shared/changes/change-proposals";
import type { ZolModel } from "@shared/records/zol-model";
import type { RecordChangeSet } from "@shared/records/zol-record";
import type { ChangeScope, ChangeServices } from "./change-scope";

/**
 * Has the service work out record changes. It hears only what the review shows of them: an agent could hide in all else
 * what it has read. So their ids, which nobody sees, stay here, and in their place stand numbers.
 */
export async function prepareRecords(
  { records }: ChangeServices,
  { workspaceId, during }: ChangeScope,
  model: ZolModel,
  changes: RecordChange[],
): Promise<RecordChangeSet> {
  const numbers = new Map(changes.map(({ id }, index) => [id, `change-${index + 1}`]));
  const ids = new Map(Array.from(numbers, ([id, number]) => [number, id]));
  const operations = changes.map((change) => operationOf(change, model, numbers));
  const set = await during(records.prepareRecordChanges(workspaceId, operations));
  const bindings = Object.entries(set.bindings).map(([number, record]) => [
    ids.get(number) ?? number,
    record,
  ]);
  return { ...set, bindings: Object.fromEntries(bindings) };
}

function operationOf(change: RecordChange, { entities }: ZolModel, numbers: Map<string, string>) {
  const { kind, id, action, expectedRevision, values, links } = change;
  const isNew = action === "create";
  const target = isNew ? { entity: change.entity } : { reference: change.reference };
  const operation = { kind, id: numbers.get(id), action, ...target, expectedRevision };
  if (action === "archive" || action === "restore") return operation;

  const entity = isNew ? change.entity : change.reference.entity;
  const fields = entities.find(({ key }) => key === entity)?.fields ?? {};
  // A link takes the place of a value, and a field that doesn't exist and stays empty is no change.
  const isShown = ([key, value]: [string, unknown]) =>
    !Object.hasOwn(links ?? {}, key) && (value !== null || Object.hasOwn(fields, key));
  return {
    ...operation,
    values: values && Object.fromEntries(Object.entries(values).filter(isShown)),
    links: links && Object.fromEntries(Object.entries(links).map(([key, to]) => [key, numbers.get(to)])),
  };
}
