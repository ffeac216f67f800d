// The skills that an engine loads. What is missing or can't be read adds nothing.
import { readdir, readFile, stat } from "node:fs/promises";
import { join } from "node:path";
import { getHomeDir } from "@main/storage/app-data-paths";
import { SKILL_SOURCE, skillDisplayName } from "@shared/commands/oru-command";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { parseSkillFrontmatter, RPC_SKILL_PATH_PREFIX } from "@shared/packages/skill-file";
import type { SkillInfo } from "@shared/packages/types";
import { isObject, isString } from "@shared/util/guards";
import { stringOf } from "@shared/util/loose";

const SKILL_FILE = "SKILL.md";

/** The folder that both engines read, under a project or the home folder. */
export const agentsSkillsDir = (root: string) => join(root, ".agents", "skills");

/** Pairs of a project's and the user's folder; an earlier folder wins a name. */
function skillScanPlan(cwd: string, home: string, engine: AgentEngineKind) {
  const pair = (project: string, global: string) =>
    [
      { dir: project, source: "project" },
      { dir: global, source: "global" },
    ] as const;
  return [
    ...pair(join(cwd, `.${engine}`, "skills"), join(home, `.${engine}`, "agent", "skills")),
    ...(engine === "quon" ? pair(join(cwd, ".claude", "skills"), join(home, ".claude", "skills")) : []),
    ...pair(agentsSkillsDir(cwd), agentsSkillsDir(home)),
  ];
}

/** With `deep`, also loose Markdown files, and folders at any depth. Linked folders are not followed. */
async function* skillFiles(dir: string, deep: boolean): AsyncGenerator<string> {
  for (const entry of await readdir(dir, { withFileTypes: true }).catch(() => [])) {
    const path = join(dir, entry.name);
    if (entry.isDirectory()) {
      yield join(path, SKILL_FILE);
      if (deep) yield* skillFiles(path, deep);
    } else if (deep && entry.isFile() && entry.name.endsWith(".md") && entry.name !== SKILL_FILE) yield path;
  }
}

async function readSkillFile(path: string) {
  // A link to a device or a pipe would never end.
  return (await stat(path)).isFile() ? parseSkillFrontmatter(await readFile(path, "utf8")) : null;
}

function firstOfEachName(skills: SkillInfo[]): SkillInfo[] {
  const names = new Set<string>();
  return skills.filter(({ name }) => !names.has(name) && names.add(name));
}

export async function listSkills(cwd: string, engine: AgentEngineKind): Promise<SkillInfo[]> {
  const skills: SkillInfo[] = [];
  for (const { dir, source } of skillScanPlan(cwd, getHomeDir(), engine)) {
    for await (const path of skillFiles(dir, engine !== "quon")) {
      const skill = await readSkillFile(path).catch(() => null);
      if (skill) skills.push({ ...skill, path, source, enabled: true });
    }
  }
  return firstOfEachName(skills);
}

/** The list, followed by the skills that only the engine's command catalogue knows: those of packages. */
export function mergeRpcSkills(skills: SkillInfo[], commands: unknown[]): SkillInfo[] {
  const fromPackages = commands.filter(isObject).flatMap((command): SkillInfo[] => {
    const name = command.source === SKILL_SOURCE && isString(command.name) && skillDisplayName(command.name);
    if (!name) return [];
    const path = stringOf(command.path) || RPC_SKILL_PATH_PREFIX + name;
    return [
      { name, description: stringOf(command.description) ?? "", path, source: "package", enabled: true },
    ];
  });
  return firstOfEachName([...skills, ...fromPackages]);
}
