import { firstExisting, pathsOf, type ResolutionDeps } from "./resolution-deps";
import { whichInPath } from "./search-path";

function usualPlaces(deps: ResolutionDeps): string[] {
  if (!deps.isWindows) return ["/usr/bin/node", "/usr/local/bin/node", "/opt/homebrew/bin/node"];
  const { env } = deps;
  const inside = (base: string | undefined, folder: string) =>
    base ? [pathsOf(deps).join(base, folder, "node.exe")] : [];
  return [
    ...inside(env.LOCALAPPDATA, "oru-node/current"),
    ...inside(env.LOCALAPPDATA, "oru-node"),
    ...inside(env.ProgramFiles ?? "C:\\Program Files", "nodejs"),
    ...inside(env["ProgramFiles(x86)"] ?? "C:\\Program Files (x86)", "nodejs"),
    ...inside(env.LOCALAPPDATA, "fnm_multishells"),
  ];
}

/** The runtime for an engine's entry script. */
export async function findNodeBinary(deps: ResolutionDeps): Promise<string | null> {
  const named = [deps.env.NODE, deps.env.npm_node_execpath].flatMap((path) => path || []);
  return (
    (await firstExisting(deps, [...named, ...usualPlaces(deps)])) ??
    whichInPath(deps, "node", deps.env.PATH ?? "")
  );
}
