import { DRAFT_OPERATIONS } from "@main/agent-access/draft-operations";
import { DRAFT_ENV, WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import { READ_ENV } from "@shared/assistant/workspace-reads";
import { setEnv } from "@test/support/stand-ins";
import { expect, test } from "vitest";
import type { Engine } from "../../src/extensions/engine-api";
import { addDraftAccess } from "../../src/extensions/workspace/draft-access";
import { DRAFT_TOOLS, type WorkspaceDraftTool } from "../../src/extensions/workspace/draft-tools";
import { addReadAccess } from "../../src/extensions/workspace/read-access";
import { openBridge } from "./open-bridge";
import { openDrafts } from "./open-drafts";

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
  // An example holds a single group, so there is no other that it could depend on.
  dependsOn: () => [[]],
  sources: () => [[]],
  // Has to name a record made in the same proposal, which is why `changes` below puts `created` at
  // the head of each list.
  recordFrom: () => [created.id],
  anchor: ([reference]) => [{ ...(reference as object), entity: "place" }],
  changes: (lists) => lists.map((changes) => [created, ...(changes as object[])]),
};

/** What an agent could send after reading this: each member that it names, with each kind of value. */
function examples(schema: Schema): unknown[] {
  const { type, anyOf, properties = {}, items, format, pattern } = schema;
  // Asked with `in`, because the constant may itself be null or false.
  if ("const" in schema) return [schema.const];
  if (schema.enum) return schema.enum;
  if (anyOf) return anyOf.flatMap(examples);
  // Each type is tried by itself, with the rest of the schema kept.
  if (Array.isArray(type)) return type.flatMap((each) => examples({ ...schema, type: each }));
  if (type === "null") return [null];
  if (type === "integer") return [1];
  if (type === "array") return examples(items ?? {}).map((item) => [item]);
  if (type === "string") {
    // Keeps whichever sample fits the pattern. If neither does, the member ends up undefined, and
    // a new pattern needs a sample here.
    if (pattern) return ["09:30", "12"].filter((text) => new RegExp(pattern).test(text));
    return [format === "date" ? "2027-05-01" : "trip"];
  }
  const members = Object.entries(properties).map(([key, member]) => {
    const values = examples(member);
    return [key, MEANT[key]?.(values) ?? values] as const;
  });
  // The first value of every member makes the usual input; each further value replaces just one
  // member of it. Members with 2 and 3 values give 1 + 1 + 2 = 4 inputs, not all 6 combinations.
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
    // Lists the refused inputs themselves, so a failure shows them.
    expect(sent.filter((input) => !accepts(input))).toEqual([]);
  },
);

test("an agent reads a record that it has found, and cites one that it has read", async () => {
  const { grant, registry, records } = await openDrafts();
  // Both bridges share one registry and one set of records, or the draft bridge wouldn't know the
  // record that was found.
  const reads = await openBridge({ registry, records }).bridge.grant("Trips");
  const drafts = await grant();
  setEnv({ [READ_ENV.url]: reads.url, [READ_ENV.capability]: reads.capability });
  setEnv({ [DRAFT_ENV.url]: drafts.url, [DRAFT_ENV.capability]: drafts.capability });
  const tools = new Map<string, Parameters<Engine["addTool"]>[1]>();
  // Keeps each tool's function under its name, so the test can call it as the engine would.
  const engine = { addTool: (name, run) => tools.set(name, run), addContext() {} } as Partial<Engine>;
  addReadAccess(engine as Engine);
  addDraftAccess(engine as Engine);
  const use = async (name: string, args: object) => JSON.parse(await tools.get(name)!(args));

  const { items } = await use("workspace_search", { query: "Rivera family" });
  // A search can also return items without a record, which `workspace_record` couldn't read.
  const found = items.find(({ reference }: { reference: object }) => "recordId" in reference).reference;
  const { record } = await use("workspace_record", { reference: found });
  expect(record.reference).toEqual(found);
  const message = { recipients: ["ada@example.org"], subject: "Hello", body: "See you.", sources: [found] };
  expect(await use("workspace_comms_draft", message)).toMatchObject({ status: "draft", sources: [found] });
});
