import { restoreBranch } from "@renderer/content/restore-page";
import { useAppStore } from "@renderer/store/app-store";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { t } from "@shared/i18n/translate";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { pageBranch } from "../board/page-tree";
import type { PageRow } from "./library-rows";

const NOTHING_DONE = { ok: true, value: null } as const;

const revisionsOf = (pages: ContentPage[]) => pages.map(({ id, revision }) => ({ id, revision }));

/** The store as it is now, unless the page has changed since the user saw it. */
async function currentStore({ store, content }: PageRow): Promise<IpcResult<ContentSnapshot>> {
  const reply = await oruDesktop.content.get(store.id);
  if (!reply.ok) return reply;
  const page = reply.value.pages.find(({ id }) => id === content.id);
  return page?.revision === content.revision ? reply : { ok: false, error: "conflict" };
}

/** Moves a page and all under it to the trash, after the user's yes. */
export async function trashPage(row: PageRow): Promise<IpcResult<unknown>> {
  const current = await currentStore(row);
  if (!current.ok) return current;
  const { id, title: name } = row.content;
  const pages = pageBranch(current.value.pages, id);
  const confirmed = await useAppStore.getState().requestConfirm({
    title: t("workspacePages.trashConfirmTitle"),
    message: t("workspacePages.trashConfirm", { name, total: pages.length }),
    confirmLabel: t("workspacePages.moveToTrash"),
    danger: true,
  });
  if (!confirmed) return NOTHING_DONE;
  const command = { type: "trash-page", id, expectedPages: revisionsOf(pages) } as const;
  return oruDesktop.content.command(row.store.id, command);
}

/** Brings back a page, with all that went to the trash with it. */
export async function restorePage(row: PageRow): Promise<IpcResult<unknown>> {
  const current = await currentStore(row);
  return current.ok ? restoreBranch(current.value, row.content.id) : current;
}
