/*
 * Keeps briefs, which are texts under fixed headings, for records whose entity has them, and the
 * default headings for each such entity. Reads fall back to a computed value at revision 1 when
 * nothing is stored, and saves read first to check the input against it and to raise its revision.
 * A first save therefore stores revision 2.
 */
import { entityOf, modelOf } from "../model/model";
import { keyOf, type Row } from "../records/records";
import { insist } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";

interface Stored<Data> {
  revision: number;
  data: Data;
}

interface Brief {
  sections: { label: string; text: string }[];
  updatedBy?: string;
  updatedAt?: string;
}

interface Defaults {
  templates: Record<string, string[]>;
}

const HEADINGS = ["Background", "Preferences", "Decisions"];

export function readDefaults(workspace: Workspace): Stored<Defaults> {
  const entities = modelOf(workspace).entities.filter(({ brief }) => brief);
  const templates = Object.fromEntries(entities.map(({ key }) => [key, HEADINGS]));
  return workspace.state.get("brief-defaults", "all") ?? { revision: 1, data: { templates } };
}

export function saveDefaults(workspace: Workspace, { templates }: Record<string, unknown>): void {
  const { revision, data } = readDefaults(workspace);
  insist(
    Object.keys(data.templates).every((key) => {
      // Object turns null or undefined into an empty object, so the lookup gives undefined and the
      // check refuses it.
      const headings = Object(templates)[key];
      return Array.isArray(headings) && headings.length > 0 && headings.length <= 8;
    }),
  );
  workspace.state.set("brief-defaults", "all", { revision: revision + 1, data: { templates } });
}

/** A record without a brief shows the headings that one would start with. */
export function readBrief(workspace: Workspace, row: Row): Stored<Brief> {
  insist(entityOf(modelOf(workspace), row.entity).brief, "unsupported");
  const headings = readDefaults(workspace).data.templates[row.entity] ?? HEADINGS;
  const sections = headings.map((label) => ({ label, text: "" }));
  // A stored brief wins over the defaults, so later changes to the headings leave it as it is.
  return workspace.state.get("brief", keyOf(row)) ?? { revision: 1, data: { sections } };
}

export function saveBrief(workspace: Workspace, row: Row, { sections }: Record<string, unknown>): void {
  const { revision, data } = readBrief(workspace, row);
  const labels = data.sections.map(({ label }) => label);
  // Only the texts may change: the labels must come back in the same number and order.
  insist(
    Array.isArray(sections) &&
      sections.length === labels.length &&
      sections.every(({ label, text }, at) => label === labels[at] && typeof text === "string"),
  );
  const saved: Brief = { sections, updatedBy: ACCOUNT.label, updatedAt: new Date().toISOString() };
  workspace.state.set("brief", keyOf(row), { revision: revision + 1, data: saved });
}
