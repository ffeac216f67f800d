/*
 * Keeps the table of settings categories and the two groups the navigation shows them in. One
 * label table per group is the source: the union type, the ordered lists and the two type guards
 * all derive from these tables, so a category added to a table reaches all of them. "tools" is
 * written in by hand beside the application sections.
 */
import { SECTION_LABELS } from "@renderer/settings/sections";
import type { LiveRead } from "@renderer/util/use-live-read";
import type { TextKey } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";

export interface WorkspaceSettingsProps {
  workspaceId: string;
  name: string;
  /** The workspace's record model, as `useZolModel` reads it. */
  state: LiveRead<ZolModel>;
}

/** What each category works with. */
export interface CategoryProps extends WorkspaceSettingsProps {
  show(category: SettingsCategory): void;
}

const WORKSPACE_LABELS = {
  general: "configuration.general",
  model: "schema.title",
  blueprint: "configuration.blueprint",
  connections: "configuration.connections",
} as const satisfies Record<string, TextKey>;

export const CATEGORY_LABELS = {
  ...WORKSPACE_LABELS,
  ...SECTION_LABELS,
  tools: "configuration.tools",
} as const satisfies Record<string, TextKey>;

export type SettingsCategory = keyof typeof CATEGORY_LABELS;

/**
 * Object.keys is typed as string[], so the cast brings the literal keys back. Names such as
 * "general" come out in the order they are written, which makes the label table set the navigation
 * order.
 */
const keysOf = <Key extends string>(labels: Record<Key, TextKey>) => Object.keys(labels) as Key[];

/** In the order of the navigation. */
export const CATEGORY_GROUPS: { title: TextKey; categories: SettingsCategory[] }[] = [
  { title: "configuration.workspace", categories: keysOf(WORKSPACE_LABELS) },
  { title: "configuration.application", categories: [...keysOf(SECTION_LABELS), "tools"] },
];

export const isWorkspaceCategory = (category: SettingsCategory): category is keyof typeof WORKSPACE_LABELS =>
  Object.hasOwn(WORKSPACE_LABELS, category);

/** Whether the settings panel of the application shows it. */
export const isApplicationSection = (category: SettingsCategory): category is keyof typeof SECTION_LABELS =>
  Object.hasOwn(SECTION_LABELS, category);
