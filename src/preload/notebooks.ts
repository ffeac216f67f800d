import type { ShapedMembers } from "@shared/bridge/oru-desktop";
import type { SentSnapshot } from "@shared/content/sent-snapshot";
import type { ContentSnapshot } from "@shared/content/types";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { type HeldPage, holdPage, ownPage } from "./own-page";

type Invoke = (channel: string, args: unknown[]) => Promise<unknown>;

/** Each may be tens of megabytes long. */
const MAX_NOTEBOOKS = 4;

/** The calls that answer a whole notebook. Pages that the window holds from an earlier answer aren't sent again. */
export function notebookMembers(invoke: Invoke): ShapedMembers["content"] {
  /** By workspace, the pages of the last answer by their marks. */
  const notebooks = new Map<string, ReadonlyMap<string, HeldPage>>();

  function hold(workspaceId: string, pages: ReadonlyMap<string, HeldPage>): void {
    notebooks.delete(workspaceId);
    notebooks.set(workspaceId, pages);
    const [oldest] = notebooks.keys();
    if (oldest !== undefined && notebooks.size > MAX_NOTEBOOKS) notebooks.delete(oldest);
  }

  const asking =
    <Args extends unknown[]>(channel: string) =>
    async (workspaceId: string, ...args: Args): Promise<IpcResult<ContentSnapshot>> => {
      // What the host is told of is there for its answer, whatever is held by then.
      const held = notebooks.get(workspaceId) ?? new Map<string, HeldPage>();
      const asked = [workspaceId, ...args, [...held.keys()]];
      const reply = (await invoke(channel, asked)) as IpcResult<SentSnapshot>;
      if (!reply.ok) return reply;
      const { pages: marks, lacking, ...others } = reply.value;
      const sent = lacking.split("\n").values();
      const pages = marks.map((mark) => [mark, held.get(mark) ?? holdPage(sent.next().value ?? "")] as const);
      hold(workspaceId, new Map(pages));
      return { ok: true, value: { ...others, pages: pages.map(([, page]) => ownPage(page)) } };
    };

  return {
    get: asking("content:get"),
    command: asking("content:command"),
    import: asking("content:import"),
    importPage: asking("content:import-page"),
    restore: asking("content:restore"),
  };
}
