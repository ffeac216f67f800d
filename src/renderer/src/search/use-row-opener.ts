import {
  openWorkspacePage,
  openWorkspaceRecord,
  openWorkspaceSection,
} from "@renderer/content/guarded-navigation";
import type { ShownWorkspace } from "@renderer/content/shown-workspace";
import { closeAnd } from "@renderer/kit/dialog-focus";
import { openReference } from "@renderer/references/follow-reference";
import { useAppStore } from "@renderer/store/app-store";
import { type LocalReference, zolRecordReference } from "@shared/content/workspace-references";
import { useEffect, useRef, useState } from "react";
import type { SearchRow } from "./search-rows";

export type OpenState = "idle" | "opening" | "failed";

export const closeSearch = () => useAppStore.getState().setWorkspaceSearch(false);

async function stillStands(reference: LocalReference, workspaceId: string): Promise<boolean> {
  const reply = await oruDesktop.content.resolveReference(reference, workspaceId).catch(() => null);
  return reply?.ok === true && reply.value.state === "ready" && reply.value.workspaceId === workspaceId;
}

async function navigate(target: SearchRow["target"], { id, name }: ShownWorkspace): Promise<unknown> {
  if ("section" in target) return openWorkspaceSection(id, name, target.section, target.entityKey);
  const { reference } = target;
  if (reference.authority === "zol") return openWorkspaceRecord(id, name, zolRecordReference(reference));
  if (reference.targetKind !== "file")
    return openWorkspacePage(id, name, reference.itemId, reference.blockId || undefined);
  return (await openWorkspaceSection(id, name, "files")) && openReference(reference);
}

/** Closes the search and opens the row, unless it is a page or file that has gone since it was found. */
export function useRowOpener(workspace: ShownWorkspace) {
  const [openState, setOpenState] = useState<OpenState>("idle");
  const onScreen = useRef(false);

  useEffect(() => {
    onScreen.current = true;
    return () => {
      onScreen.current = false;
    };
  }, []);

  async function openRow({ target }: SearchRow) {
    if (openState === "opening") return;
    if ("reference" in target && target.reference.authority === "workspace-content") {
      setOpenState("opening");
      const stands = await stillStands(target.reference, workspace.id);
      if (!onScreen.current) return;
      if (!stands) return setOpenState("failed");
    }
    closeAnd(closeSearch, () => navigate(target, workspace));
  }

  return { openState, openRow };
}
