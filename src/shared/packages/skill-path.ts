/** A skill that only the running engine's command catalogue knows has no file to read. */
export function isRpcSkillPath(path: string): boolean {
  return path.startsWith("rpc:");
}
