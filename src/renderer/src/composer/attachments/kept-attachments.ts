import { useAppStore } from "@renderer/store/app-store";
import { EMPTY_COMPOSER_DRAFT, joinDrafts } from "@renderer/store/chat/composer-drafts";
import { quietly } from "@renderer/store/quietly";
import { formatIpcError } from "@renderer/util/ipc-error";
import type { ChatAttachment } from "@shared/files/attachment-rules";
import { without } from "@shared/util/records";
import { create } from "zustand";

/** By path: why the host couldn't keep one, which then ends with the window. Those of all composers. */
export const useUnkept = create<Record<string, string>>(() => ({}));

/** What the host holds, by workspace. */
const held = new Map<string, ChatAttachment[]>();
let isFollowing = false;

/** Those of the workspace's unsent message, which its composer may still have to take back. */
function attachmentsOf(workspaceId: string): ChatAttachment[] {
  const { composerDrafts, returnedDrafts } = useAppStore.getState();
  const drafts = [composerDrafts[workspaceId], returnedDrafts[workspaceId]];
  return drafts.flatMap((draft) => draft?.attachments ?? []);
}

async function keep(workspaceId: string, attachment: ChatAttachment): Promise<void> {
  const reason = await oruDesktop.files
    .keepAttachment(workspaceId, attachment)
    .then(() => null, formatIpcError);
  const others = without(useUnkept.getState(), attachment.path);
  useUnkept.setState(reason === null ? others : { ...others, [attachment.path]: reason }, true);
}

function follow(): void {
  isFollowing = false;
  const { composerDrafts, returnedDrafts } = useAppStore.getState();
  for (const id of new Set([
    ...held.keys(),
    ...Object.keys(composerDrafts),
    ...Object.keys(returnedDrafts),
  ])) {
    const before = held.get(id) ?? [];
    const now = attachmentsOf(id);
    const isGone = (one: ChatAttachment) => now.every(({ path }) => path !== one.path);
    for (const added of now.filter((one) => !before.includes(one))) void keep(id, added);
    for (const gone of before.filter(isGone)) void quietly(oruDesktop.files.forgetAttachment(id, gone.path));
    if (now.length > 0) held.set(id, now);
    else held.delete(id);
  }
}

/** Gives the composers back what was attached when the last page ended, and from then on keeps what is. */
export async function keepAttachments(): Promise<void> {
  for (const { workspaceId, attachment } of (await quietly(oruDesktop.files.readAttachments())) ?? []) {
    held.set(workspaceId, [...(held.get(workspaceId) ?? []), attachment]);
    const { returnedDrafts, workspaces } = useAppStore.getState();
    if (workspaceId && !workspaces.some(({ id }) => id === workspaceId)) continue;
    const waiting = returnedDrafts[workspaceId] ?? EMPTY_COMPOSER_DRAFT;
    const returned = joinDrafts(waiting, { text: "", attachments: [attachment] });
    useAppStore.setState({ returnedDrafts: { ...returnedDrafts, [workspaceId]: returned } });
  }
  // A draft changes hands in several steps, and only the last one counts.
  const followSoon = () => {
    if (!isFollowing) queueMicrotask(follow);
    isFollowing = true;
  };
  followSoon();
  useAppStore.subscribe((state, before) => {
    const isSame =
      state.composerDrafts === before.composerDrafts && state.returnedDrafts === before.returnedDrafts;
    if (!isSame) followSoon();
  });
}
