export const RPC_SKILL_PATH_PREFIX = "rpc:";

const FRONTMATTER = /^\uFEFF?---\r?\n(.*?)\r?\n---[^\n]*/s;

/** A skill that only the running engine's command catalogue knows has no file to read. */
export function isRpcSkillPath(path: string): boolean {
  return path.startsWith(RPC_SKILL_PATH_PREFIX);
}

/** The lines between a file's two opening rules, and all that follows them. */
export function splitFrontmatter(content: string): { frontmatter: string; body: string } | null {
  const [block, frontmatter = ""] = FRONTMATTER.exec(content) ?? [];
  return block ? { frontmatter, body: content.slice(block.length) } : null;
}

/** The values are taken as they stand, not as YAML. */
export function parseSkillFrontmatter(content: string): { name: string; description: string } | null {
  const frontmatter = splitFrontmatter(content)?.frontmatter ?? "";
  const name = /^name:\s*(.+)/m.exec(frontmatter)?.[1]?.trim();
  const description = /^description:\s*(.+)/m.exec(frontmatter)?.[1]?.trim();
  return name && description ? { name, description } : null;
}
