import { ToolPage } from "@renderer/kit/tool-page";
import { AgentTimeline } from "./agent-timeline";
import { Branches } from "./branches";

/** Where the conversation can branch, how it has, and what its agent has been doing. */
export function Timeline() {
  return (
    <ToolPage>
      <Branches />
      <AgentTimeline />
    </ToolPage>
  );
}
