import { DRAFT_OPERATIONS } from "@main/agent-access/draft-operations";
import { WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import { expect, test } from "vitest";
import { DRAFT_TOOLS, type WorkspaceDraftTool } from "../../src/extensions/workspace/draft-tools";

/** As much of a JSON schema as the tools are described with. */
interface Schema {
  type?: string | string[];
  const?: unknown;
  enum?: unknown[];
  anyOf?: Schema[];
  properties?: Record<string, Schema>;
  items?: Schema;
  format?: string;
  pattern?: string;
}

const created = { kind: "record", id: "created", action: "create", entity: "trip" };
/** What a schema tells only in words. */
const MEANT: Record<string, (examples: unknown[]) => unknown[]> = {
  dependsOn: () => [[]],
  sources: () => [[]],
  recordFrom: () => [created.id],
  anchor: ([reference]) => [{ ...(reference as object), entity: "place" }],
  changes: (lists) => lists.map((changes) => [created, ...(changes as object[])]),
};

/** What an agent could send after reading this: each member that it names, with each kind of value. */
function examples(schema: Schema): unknown[] {
  const { type, anyOf, properties = {}, items, format, pattern } = schema;
  if ("const" in schema) return [schema.const];
  if (schema.enum) return schema.enum;
  if (anyOf) return anyOf.flatMap(examples);
  if (Array.isArray(type)) return type.flatMap((each) => examples({ ...schema, type: each }));
  if (type === "null") return [null];
  if (type === "integer") return [1];
  if (type === "array") return examples(items ?? {}).map((item) => [item]);
  if (type === "string") {
    if (pattern) return ["09:30", "12"].filter((text) => new RegExp(pattern).test(text));
    return [format === "date" ? "2027-05-01" : "trip"];
  }
  const members = Object.entries(properties).map(([key, member]) => {
    const values = examples(member);
    return [key, MEANT[key]?.(values) ?? values] as const;
  });
  const usual = Object.fromEntries(members.map(([key, [value]]) => [key, value]));
  const others = members.flatMap(([key, [, ...values]]) =>
    values.map((value) => ({ ...usual, [key]: value })),
  );
  return [usual, ...others];
}

test.each(Object.keys(WORKSPACE_DRAFT_TOOLS) as WorkspaceDraftTool[])(
  "the host takes all that the agent is told to send with %s",
  (tool) => {
    const sent = examples(DRAFT_TOOLS[tool].parameters as Schema);
    expect(sent.length).toBeGreaterThan(0);
    const { accepts } = DRAFT_OPERATIONS[WORKSPACE_DRAFT_TOOLS[tool]];
    expect(sent.filter((input) => !accepts(input))).toEqual([]);
  },
);
