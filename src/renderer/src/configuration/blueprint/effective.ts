import { own } from "@renderer/records/display-value";
import type { BlueprintState } from "@shared/records/blueprint-state";
import type { WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import { isInheritedKey, isObject } from "@shared/util/guards";
import { recordOf } from "@shared/util/loose";
import { definitionOf } from "./blueprint-operation";

/** The blueprint in force with the workspace's own parts laid over it. A change under review is none of it. */
export function effective(state: BlueprintState): WorkspaceBlueprint {
  const blueprint = structuredClone(definitionOf(state));
  for (const [path, value] of Object.entries(state.active?.customizations ?? {})) {
    overlay(blueprint, path, structuredClone(value));
  }
  return blueprint;
}

/** What stands at the path of a customization. */
export function partAt(blueprint: WorkspaceBlueprint, path: string): unknown {
  const [section = "", entry] = path.split(".");
  const part = own<unknown>(blueprint, section);
  return entry === undefined ? part : own(recordOf(part), entry);
}

/** The paths are the service's own text, so they reach nothing but the blueprint's own members. */
function overlay(blueprint: Record<string, unknown>, path: string, value: unknown): void {
  if (path === "experience") {
    blueprint.experience = value;
    return;
  }
  const [section, entry] = path.split(".");
  if (!section || !entry || isInheritedKey(section) || isInheritedKey(entry)) return;
  if (!Object.hasOwn(blueprint, section)) blueprint[section] = {};
  const entries = blueprint[section];
  if (!isObject(entries)) return;
  if (value === null) delete entries[entry];
  else entries[entry] = value;
}
