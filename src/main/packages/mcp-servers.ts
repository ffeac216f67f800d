// The MCP servers that configuration files name. None is ever started or contacted.
import { join } from "node:path";
import { getHomeDir } from "@main/storage/app-data-paths";
import { readJsonFile } from "@main/storage/json-file";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { McpServerInfo } from "@shared/packages/types";
import { isObject } from "@shared/util/guards";
import { listOf, recordOf, textOf } from "@shared/util/loose";

type Source = McpServerInfo["source"];

/** Under the home folder. */
const OTHER_TOOLS_FILES = [
  ".config/claude/claude_desktop_config.json",
  ".cursor/mcp.json",
  ".codeium/mcp.json",
];

function serversIn(table: unknown, source: Source): McpServerInfo[] {
  return Object.entries(recordOf(table)).flatMap(([name, server]) => {
    if (!isObject(server)) return [];
    const command = textOf(server.command ?? "");
    const args = listOf(server.args).map(textOf);
    const env = Object.fromEntries(Object.keys(recordOf(server.env)).map((variable) => [variable, null]));
    return [{ name, command, args, env, source, status: "configured" }];
  });
}

async function readEngineFile(path: string, source: Source): Promise<McpServerInfo[]> {
  const { mcpServers, mcp } = recordOf(await readJsonFile(path));
  return serversIn(mcpServers ?? recordOf(mcp).servers, source);
}

async function readOtherToolsFile(path: string): Promise<McpServerInfo[]> {
  return serversIn(recordOf(await readJsonFile(path)).mcpServers, "global");
}

/** The first server of each name, except that a project's takes the place of a global one. */
export async function listMcpServers(
  configured: AgentEngineKind,
  project?: string,
): Promise<McpServerInfo[]> {
  const home = getHomeDir();
  function engineFiles(oruDir: string, quonDir: string, source: Source) {
    const oru = [join(oruDir, "settings.json")];
    const quon = [join(quonDir, "mcp.json"), join(quonDir, ".mcp.json")];
    const paths = configured === "quon" ? [...quon, ...oru] : [...oru, ...quon];
    return paths.map((path) => readEngineFile(path, source));
  }
  const lists = await Promise.all([
    ...engineFiles(join(home, ".oru", "agent"), join(home, ".quon", "agent"), "global"),
    ...(project ? engineFiles(join(project, ".oru"), join(project, ".quon"), "project") : []),
    ...OTHER_TOOLS_FILES.map((file) => readOtherToolsFile(join(home, file))),
  ]);

  const byName = new Map<string, McpServerInfo>();
  for (const server of lists.flat()) {
    const earlier = byName.get(server.name);
    if (!earlier || (earlier.source === "global" && server.source === "project"))
      byName.set(server.name, server);
  }
  return [...byName.values()];
}
