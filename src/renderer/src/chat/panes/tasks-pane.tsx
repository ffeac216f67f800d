import { SubagentPanel } from "@renderer/subagents/subagent-panel";
import { ReadOnlyMessages } from "../list/read-only-messages";

/** In a file of its own, so that the message list and its Markdown parser load with the panel and not before. */
export function TasksPane({ onClose }: { onClose(): void }) {
  return <SubagentPanel Messages={ReadOnlyMessages} onClose={onClose} />;
}
