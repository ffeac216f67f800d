import type { AgentMessage } from "@shared/engine/messages";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

/** All that the walk along a branch needs of an entry; a session can be many megabytes. */
interface Link {
  parentId: unknown;
  message?: AgentMessage;
}

/** What `pick` keeps of the messages between a session file's last entry and its root, oldest first. */
export async function messagesOnBranch(
  lines: AsyncIterable<string>,
  pick: (message: AgentMessage) => AgentMessage | undefined,
): Promise<AgentMessage[]> {
  const unvisited = new Map<unknown, Link>();
  let id: unknown;
  for await (const line of lines) {
    const entry = parseJson(line);
    if (!isObject(entry) || !isString(entry.id)) continue;
    const { parentId, message } = entry;
    id = entry.id;
    unvisited.set(id, { parentId, message: isObject(message) ? pick(message) : undefined });
  }

  const messages: AgentMessage[] = [];
  for (let link = unvisited.get(id); link; link = unvisited.get(id)) {
    if (link.message) messages.push(link.message);
    unvisited.delete(id);
    id = link.parentId;
  }
  return messages.reverse();
}
