/*
 * Builds the context menu of a page and carries out what is chosen in it. A row or page calls
 * showMenu with its mouse event, and the caller renders pageMenu once. Creating, showing and
 * leaving pages are left to the callbacks passed in, while trashing is confirmed here and sent
 * through command. Without write access the menu offers the link alone.
 */
import { type ContextMenuItem, useContextMenu } from "@renderer/kit/context-menu";
import { followReference, pageReference } from "@renderer/references/follow-reference";
import { useAppStore } from "@renderer/store/app-store";
import { copyText } from "@renderer/util/clipboard";
import type { ContentPage } from "@shared/content/types";
import { referenceURL, zolContentReference } from "@shared/content/workspace-references";
import { ArrowRight, Link2, Pencil, Plus, SlidersHorizontal, Trash2 } from "lucide-react";
import { type MouseEvent, useState } from "react";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";
import { pageBranch } from "./page-tree";
import type { PageIntent } from "./use-board-place";

interface PageActions {
  create(parentId: string | null): unknown;
  /** Shows the page, and has it act. */
  ask(page: ContentPage, action: PageIntent["action"]): void;
  /** The page goes to the trash now, with all under it. */
  leaveTo(trashRootId: string): void;
}

/** What can be done with a page, from its row in a list or from the page itself. */
export function usePageMenu(
  { snapshot, busy, canWrite, command }: ContentProps,
  { create, ask, leaveTo }: PageActions,
) {
  const { t } = useTranslation();
  const [opened, setOpened] = useState<ContentPage>();
  // Looked up again by id, so an open menu follows newer snapshots. A page that has gone from the
  // snapshot keeps the state it had when the menu opened.
  const page = snapshot.pages.find(({ id }) => id === opened?.id) ?? opened;
  const { show, ContextMenuComponent } = useContextMenu(page && itemsFor(page));

  async function trash({ id, title }: ContentPage) {
    // The store refuses when a page came or changed since.
    const expectedPages = pageBranch(snapshot.pages, id).map((page) => ({
      id: page.id,
      revision: page.revision,
    }));
    // The list of revisions was taken before this question, so a change made while the dialog
    // stands open still counts as a mismatch.
    const confirmed = await useAppStore.getState().requestConfirm({
      title: t("workspacePages.trashConfirmTitle"),
      message: t("workspacePages.trashConfirm", { name: title, total: expectedPages.length }),
      confirmLabel: t("workspacePages.moveToTrash"),
      danger: true,
    });
    if (!confirmed) return;
    // Leaves before the command is sent and does not wait for its outcome.
    leaveTo(id);
    await command({ type: "trash-page", id, expectedPages });
  }

  function itemsFor(page: ContentPage): ContextMenuItem[] {
    const { recordBinding } = page;
    const copyLink = {
      id: "copy-link",
      label: t("contentReferences.copyLink"),
      icon: Link2,
      action: () => copyText(referenceURL(pageReference(snapshot.contentWorkspaceId ?? "", page.id))),
    };
    // Readers get the one action that changes nothing.
    if (!canWrite) return [copyLink];
    return [
      {
        id: "settings",
        label: t("workspacePages.settings"),
        icon: SlidersHorizontal,
        // Not disabled while busy, unlike the entries that rename, create, move or trash.
        action: () => ask(page, "settings"),
      },
      copyLink,
      {
        id: "rename",
        label: t(recordBinding ? "workspacePages.nameFromRecord" : "workspacePages.rename"),
        icon: Pencil,
        disabled: busy,
        // A page bound to a record takes its name from there, so the entry leads to the record
        // instead of opening the title for editing.
        action: () =>
          recordBinding ? followReference(zolContentReference(recordBinding)) : ask(page, "rename"),
      },
      {
        id: "subpage",
        label: t("workspacePages.subpage"),
        icon: Plus,
        disabled: busy,
        action: () => create(page.id),
      },
      {
        id: "move",
        label: t("workspacePages.movePage"),
        icon: ArrowRight,
        disabled: busy,
        action: () => ask(page, "move"),
      },
      {
        id: "trash",
        label: t("workspacePages.moveToTrash"),
        icon: Trash2,
        disabled: busy,
        action: () => trash(page),
      },
    ];
  }

  return {
    showMenu(event: MouseEvent, page: ContentPage) {
      setOpened(page);
      // The items are built from the argument, because setOpened takes effect only with the next
      // render and the page above is still the earlier one.
      show(event, itemsFor(page));
    },
    pageMenu: ContextMenuComponent,
  };
}
