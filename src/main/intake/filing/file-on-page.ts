import { hostedStoreRefusal, WorkspaceContentError } from "@main/content/content-error";
import { lookAt } from "@main/content/store/look-at";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import type { PageDestination } from "@shared/intake/file-intake";
import type { IntakeItem } from "@shared/intake/intake-batch";
import { fileWithDigest, storeOfPages } from "../intake-services";
import { acceptsDuplicate, type Filed, type Saving, updateItem } from "./filing";

/** The store has answered that it doesn't take the document, so that another page may. */
const isRefused = (error: unknown): boolean =>
  error instanceof WorkspaceContentError && error.code !== "storage" && !hostedStoreRefusal(error);

/** Files a document on a page. The store knows it by the item's id, so that a repeated filing makes no second file. */
export async function fileOnPage(
  saving: Saving,
  item: IntakeItem,
  destination: PageDestination,
): Promise<Filed> {
  const { services, ask, scope, workspaceId } = saving;
  const { id, name, originalName, text, mime, category, reuse, links, skipped, digest } = item;
  const { kind, pageId } = destination;
  const store = await storeOfPages(services, workspaceId, kind);
  ensure(kind === "private" || store.hosted !== undefined);

  if (!item.privateRequest) {
    const found = await fileWithDigest(store, digest);
    if (found && !acceptsDuplicate(item, item.privateDuplicateId, found.id)) {
      await updateItem(saving, id, { privateDuplicateId: found.id, reuse: false });
      throw new ZolReadError("conflict");
    }
  }
  const { pages } = await lookAt(store);
  await scope.ensureSame();
  if (!pages.some((page) => page.id === pageId && !page.trashRootId)) {
    await updateItem(saving, id, { privateRequest: undefined });
    throw new ZolReadError("conflict");
  }
  if (!item.privateRequest) {
    const privateRequest = { id, name, category, destination, links, skipped, reuse };
    await updateItem(saving, id, { privateRequest });
  }

  const bytes = await ask("original", id);
  await scope.ensureSame();
  const document = { name, originalName, text, mime, bytes, pageId, category, reuse };
  const file = async () => store.fileIntake(id, document);
  const filed = await file().catch(async (error: unknown) => {
    if (isRefused(error)) await updateItem(saving, id, { privateRequest: undefined });
    throw error;
  });
  const saved = { localId: filed.id, indexState: filed.indexState ?? "failed" };
  if (!store.hosted) {
    const isKept = await ask("keepText", {
      id: filed.id,
      digest,
      text,
      name: filed.name,
      category: filed.category,
    }).then(
      () => true,
      () => false,
    );
    saved.indexState = isKept ? "ready" : "failed";
  }
  return { name: filed.name, category: filed.category, saved };
}
