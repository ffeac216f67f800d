/** The strip of running subagents on the composer's top edge. It shows nothing so far (unbuilt: "subagent-strip"). */
export function SubagentProgress() {
  return null;
}
