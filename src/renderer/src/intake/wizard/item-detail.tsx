/*
 * Shows the editable fields of one item until it is saved, and the saved view in their place
 * afterwards, with the notes below in both cases. Edits, reindexing and reading the document go
 * through the review, which holds the batch. Opening the destination closes the import first, and
 * then picks the way by the kind of destination and by whether the batch has an owner.
 */
import { openWorkspacePage, openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Head } from "@renderer/kit/head";
import { openReference, pageReference } from "@renderer/references/follow-reference";
import { IntakeUpdates } from "@renderer/travel/intake-updates/intake-updates";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { personalSpaceOf } from "@shared/content/personal-space";
import type { IntakeBatch, IntakeItem } from "@shared/intake/intake-batch";
import { isLocked } from "@shared/intake/item-rules";
import type { ZolDocument } from "@shared/records/zol-record";
import { type ReactNode, useState } from "react";
import type { ImportReview } from "./import-review";
import { ItemFields } from "./item-fields";
import { ItemNotes } from "./item-notes";
import { SavedItem } from "./saved-item";
import type { Destinations } from "./use-destinations";

/** Where "Personal" shows another account's pages, the document itself is shown beside the workspace. */
async function openPersonalPage(workspaceId: string, pageId: string, { saved }: IntakeItem) {
  // A refused reply leaves both ids undefined, which leads to the plain personal page at the end.
  const space = await oruDesktop.content.get(personalSpaceOf(workspaceId));
  const { workspaceId: storeId, contentWorkspaceId } = space.ok ? space.value : {};
  // An item that was saved under a reference has no localId to build a page reference from, so it
  // takes the plain way too.
  if (contentWorkspaceId && storeId !== PERSONAL_CONTENT_WORKSPACE_ID && saved && "localId" in saved)
    return openReference({ ...pageReference(contentWorkspaceId, saved.localId), targetKind: "file" });
  return openWorkspacePage(PERSONAL_CONTENT_WORKSPACE_ID, "", pageId);
}

interface ItemDetailProps {
  workspaceId: string;
  review: ImportReview;
  batch: IntakeBatch;
  item: IntakeItem;
  /** Nothing can be decided now. */
  locked: boolean;
  destinations: Destinations;
  privateLabel: string;
  /** The way to the other documents, where these are out of sight. */
  back: ReactNode;
}

/** One document of an import: its fields while it is reviewed, then what became of it. */
export function ItemDetail({
  workspaceId,
  review,
  batch,
  item,
  locked,
  destinations,
  privateLabel,
  back,
}: ItemDetailProps) {
  // Null keeps the updates closed, and is also what a failed reading gives.
  const [updated, setUpdated] = useState<ZolDocument | null>(null);

  async function openDestination() {
    const { destination } = item;
    // Closing is refused while another step runs or when the host doesn't take the decisions. Then
    // the import stays open and nothing else is opened.
    if (!(await review.close()) || !destination) return;
    if (destination.kind === "shared") return openWorkspaceRecord(workspaceId, "", destination.reference);
    // A hosted workspace keeps private documents in the personal space.
    const isPersonal = destination.kind === "private" && batch.owner !== undefined;
    // With an owner, a private destination goes to openPersonalPage. Without one, the same
    // destination opens by its pageId in this workspace, as a "page" destination does in either
    // case.
    return isPersonal
      ? openPersonalPage(workspaceId, destination.pageId, item)
      : openWorkspacePage(workspaceId, "", destination.pageId);
  }

  // The fields are locked when the whole batch is, or when isLocked says so for this item alone.
  // In a wide window the parent passes false for the way back, so its row is left out.
  return (
    <>
      {back && <div className="mb-2 -ml-2">{back}</div>}
      <Head of="group" title={item.originalName} />
      {item.saved ? (
        <SavedItem
          workspaceId={workspaceId}
          item={item}
          saved={item.saved}
          onReindex={() => void review.reindex(item)}
          onOpenDestination={review.coversForm ? undefined : openDestination}
          onReviewUpdates={async (recordId) => setUpdated(await review.readDocument(recordId))}
        />
      ) : (
        <ItemFields
          item={item}
          locked={locked || isLocked(item)}
          destinations={destinations}
          privateLabel={privateLabel}
          onEdit={(patch) => review.edit(item.id, patch)}
        />
      )}
      <ItemNotes workspaceId={workspaceId} batchId={batch.id} item={item} />
      {updated && <IntakeUpdates workspaceId={workspaceId} file={updated} close={() => setUpdated(null)} />}
    </>
  );
}
