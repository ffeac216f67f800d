import { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { onTestFinished } from "vitest";
import { tempDir } from "./sandbox";

/** A registry over new folders, one for each name; a name is also the id of its workspace. The stores are blank. */
export function openRegistry(...names: string[]) {
  const projects = names.map((name) => ({ id: name, name, path: tempDir() }) as WorkspaceRecord);
  const registry = new WorkspaceContentRegistry(tempDir("data"), () => projects);
  onTestFinished(() => registry.close());
  for (const name of names) registry.get(name).command({ type: "initialize", starter: "blank" });
  return { registry, projects };
}
