// Projects are named after their folders, and many a folder is called "app". Work begun in the wrong one changes its files.
import { isHostedWorkspace, type WorkspaceRecord } from "./workspace";

type Named = Pick<WorkspaceRecord, "name" | "path">;

/** As much of the path's end as tells it from those of others with its name. Empty where there is no other. */
export function placeAmongAlike({ name, path }: Named, all: readonly Named[]): string {
  const others = all.filter((other) => other.name === name && other.path !== path);
  if (others.length === 0) return "";
  const folders = path.split("/");
  const endFrom = (start: number) => folders.slice(start).join("/");
  let start = Math.max(folders.length - 2, 0);
  while (start > 0 && others.some((other) => other.path.endsWith(`/${endFrom(start)}`))) start--;
  return endFrom(start);
}

/** What to choose a workspace by. The folder of a hosted one is the application's own, and tells the user nothing. */
export function labelAmongAlike(workspace: WorkspaceRecord, all: readonly WorkspaceRecord[]): string {
  const place = isHostedWorkspace(workspace) ? "" : placeAmongAlike(workspace, all);
  return place ? `${workspace.name} · ${place}` : workspace.name;
}
