import { isDeepStrictEqual } from "node:util";
import { WorkspaceContentError } from "@main/content/content-error";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { sha256 } from "@main/util/digest";
import { withoutNamesOutside } from "@shared/content/nameless-references";
import type { PageBlock } from "@shared/content/page-document";
import { pageLayout } from "@shared/content/page-layout";
import { untakenTitle } from "@shared/content/readable-title";
import type { ZolViewInstance } from "@shared/content/saved-views";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { writtenDocument } from "@shared/markdown/written-document";

interface TemplateCopy {
  source: WorkspaceContentStore;
  pageId: string;
  /** The one that the user saw. */
  revision: number;
  destination: WorkspaceContentStore;
  /** Becomes the new page's id, so that the same request sent again makes no second page. */
  operationId: string;
}

export async function copyTemplate(copy: TemplateCopy): Promise<void> {
  const { source, pageId, revision, destination, operationId } = copy;
  const origin = await source.snapshot();
  const template = origin.pages.find(({ id }) => id === pageId);
  if (!template || !isUsable(template, revision)) throw new WorkspaceContentError("conflict");
  let target = await destination.snapshot();
  if (!target.initialized) target = await destination.command({ type: "initialize", starter: "blank" });

  const shown = template.queryViews ?? [];
  const queryViews =
    source.root === destination.root
      ? shown
      : await Promise.all(shown.map((instance) => copyView(instance, origin, destination, target)));
  const { body } = await source.read(pageId, revision);
  await destination.command({
    type: "create-page",
    id: operationId,
    queryViews,
    parentId: null,
    // Whoever looks for the copy by its name must not end up in the template.
    title: untakenTitle(
      template.title,
      target.pages.filter(({ id }) => id !== operationId),
    ),
    layout: pageLayout(template),
    ...textFor(target, template),
    tags: template.tags,
    source: {
      kind: "template",
      id: pageId,
      workspaceId: origin.contentWorkspaceId ?? undefined,
      revision,
      digest: sha256(body ?? ""),
    },
  });
}

const isUsable = (page: ContentPage, revision: number): boolean =>
  page.isTemplate && !page.trashRootId && page.revision === revision && page.fileState === "ready";

/** Others don't learn from it what a page of the user's own mentions. */
function textFor({ hosted, contentWorkspaceId }: ContentSnapshot, { body, document }: ContentPage) {
  if (hosted?.visibility !== "agency" || !document || !contentWorkspaceId) return { body, document };
  const nameless = (block: PageBlock): PageBlock => ({
    ...withoutNamesOutside(contentWorkspaceId, block),
    children: block.children.map(nameless),
  });
  const own = document.map(nameless);
  return isDeepStrictEqual(own, document)
    ? { body, document }
    : { body: writtenDocument(own), document: own };
}

/** Under an id made of the view's origin, so that later copies find it. */
async function copyView(
  instance: ZolViewInstance,
  origin: ContentSnapshot,
  destination: WorkspaceContentStore,
  target: ContentSnapshot,
): Promise<ZolViewInstance> {
  const view = origin.savedViews.findLast((saved) => saved.id === instance.id);
  if (!view) throw new WorkspaceContentError("invalid");
  const identity = JSON.stringify([origin.contentWorkspaceId, view.id, view.revision]);
  const id = `view-${sha256(identity).slice(0, 40)}`;
  if (!target.savedViews.some((saved) => saved.id === id)) {
    await destination.command({ type: "save-view", expectedRevision: 0, view: { ...view, id, revision: 1 } });
  }
  return { ...instance, id };
}
