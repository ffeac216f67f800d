import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { useAppStore } from "@renderer/store/app-store";
import { workspaceBeside } from "@shared/content/personal-space";
import type { ReferenceResolution } from "@shared/content/types";
import {
  type ContentReference,
  type LocalReference,
  referenceIdentity,
  zolRecordReference,
} from "@shared/content/workspace-references";
import { belongsToModel } from "@shared/records/workspace-experience";
import { contentWorkspace } from "./content-workspace";
import { closeReference, useReferencePreview } from "./previewed-reference";
import { resolve } from "./resolve-reference";

export function pageReference(workspaceId: string, itemId: string): LocalReference {
  return {
    authority: "workspace-content",
    workspaceId,
    itemId,
    targetKind: "page",
    blockId: "",
    revision: 0,
  };
}

/** Shows the reference beside the current screen. */
export function openReference(reference: ContentReference): void {
  useReferencePreview.setState({ reference: referenceIdentity(reference) });
}

/**
 * The page that can be opened for a reference: its own, or that of its record. Files have none, nor has a personal space
 * other than the one that "Personal" shows.
 */
export function sourcePage(
  reference: ContentReference,
  resolved: ReferenceResolution | undefined,
): string | undefined {
  if (resolved?.state !== "ready" || reference.targetKind === "file") return undefined;
  if (workspaceBeside(resolved.workspaceId)) return undefined;
  return reference.authority === "zol" ? resolved.boundPageId : reference.itemId;
}

/** Opens the page that a resolved reference leads to, if there is one and the user may leave the editor. */
export async function navigate(reference: ContentReference, resolved: ReferenceResolution): Promise<void> {
  const pageId = sourcePage(reference, resolved);
  if (!pageId || resolved.state !== "ready") return;
  const { confirmDiscardEditorChanges, setCurrentView } = useAppStore.getState();
  if (!(await confirmDiscardEditorChanges())) return;
  closeReference();
  const { workspaceId, workspaceName } = resolved;
  useContentNavigation.getState().open(workspaceId, workspaceName, pageId, undefined, reference.blockId);
  setCurrentView("project");
}

/** Opens what the reference means: a record, a page at its block, or else the preview. */
export async function followReference(reference: ContentReference, beside = false): Promise<void> {
  if (beside || !(await openTarget(reference))) openReference(reference);
}

/** False when only the preview can show it. Does nothing once the user has gone to another workspace. */
async function openTarget(reference: ContentReference): Promise<boolean> {
  const origin = contentWorkspace(reference);
  const hasLeft = () => contentWorkspace(reference) !== origin;
  try {
    if (reference.authority === "zol" && origin) {
      const model = await oruDesktop.zol.model(origin);
      const record = zolRecordReference(reference);
      if (hasLeft()) return true;
      if (model.ok && belongsToModel(model.value, record)) {
        await openWorkspaceRecord(origin, model.value.label ?? "", record);
        return true;
      }
    }
    const reply = await resolve(reference);
    if (hasLeft()) return true;
    if (!reply.ok || !sourcePage(reference, reply.value)) return false;
    await navigate(reference, reply.value);
    return true;
  } catch {
    return hasLeft();
  }
}
