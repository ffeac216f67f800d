/** The strip of running subagents on the composer's top edge. The application doesn't draw it yet. */
export function SubagentProgress() {
  return null;
}
