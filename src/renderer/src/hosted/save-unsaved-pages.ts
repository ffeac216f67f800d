import { draftKey, readDraft, writeDraft } from "@renderer/content/drafts";
import { savePageCommand } from "@renderer/content/working-page";
import { useAppStore } from "@renderer/store/app-store";
import type { ContentPage } from "@shared/content/types";
import type { MigrationInventory } from "@shared/hosted/migration-inventory";
import { t } from "@shared/i18n/translate";

interface UnsavedPage {
  /** Of its draft. */
  key: string;
  page: ContentPage;
}

/** The pages of a workspace's own folder with words that were typed and not saved. */
export function unsavedPages(
  workspaceId: string,
  { sourceAuthority, rows }: MigrationInventory,
): UnsavedPage[] {
  return rows.flatMap(({ id, name }) => {
    const key = draftKey({ workspaceId, contentWorkspaceId: sourceAuthority, hosted: undefined }, id);
    const draft = readDraft(key);
    return draft ? [{ key, page: { ...draft, id, title: (draft.title ?? draft.name)?.trim() || name } }] : [];
  });
}

async function save(workspaceId: string, { key, page }: UnsavedPage): Promise<boolean> {
  const reply = await oruDesktop.content.saveLocalPage(workspaceId, savePageCommand(page));
  if (reply.ok) writeDraft(key, null);
  return reply.ok;
}

const titlesOf = (pages: UnsavedPage[]) => pages.map(({ page }) => page.title).join("\n");

/**
 * What was typed into the pages of a folder, and not saved, would stay behind when they move to the service, and no view
 * shows it once the workspace is connected. So this offers to save it first. Answers the inventory as it is then, and
 * whether the user goes on.
 */
export async function saveUnsavedPages(
  workspaceId: string,
  inventory: MigrationInventory,
  ids: string[],
): Promise<{ inventory: MigrationInventory; goesOn: boolean }> {
  const { requestConfirm } = useAppStore.getState();
  const unsaved = unsavedPages(workspaceId, inventory).filter(({ page }) => ids.includes(page.id));
  if (unsaved.length === 0) return { inventory, goesOn: true };
  const agreed = await requestConfirm({
    title: t("hosted.unsavedTitle"),
    message: t("hosted.unsavedMessage", { count: unsaved.length }),
    detail: titlesOf(unsaved),
    confirmLabel: t("hosted.unsavedSave"),
  });
  if (!agreed) return { inventory, goesOn: false };

  const refused: UnsavedPage[] = [];
  for (const page of unsaved) if (!(await save(workspaceId, page))) refused.push(page);
  const current = await oruDesktop.hosted.inventory(workspaceId);
  const goesOn =
    refused.length === 0 ||
    (await requestConfirm({
      title: t("hosted.unsavedRefusedTitle"),
      message: t("hosted.unsavedRefusedMessage", { count: refused.length }),
      detail: titlesOf(refused),
      confirmLabel: t("hosted.unsavedLeave"),
      danger: true,
    }));
  return { inventory: current.ok ? current.value : inventory, goesOn };
}
