/*
 * Builds the plan for a record's pages from the template that the blueprint has for its entity: a
 * root page, its child pages and the saved views they show. Nothing is stored here; the caller
 * gets plain objects. Every id is derived from the root's page id, so pages, blocks and views can
 * refer to each other before any of them exists. A view that doesn't fit the model makes the whole
 * plan fail.
 */
import { WorkspaceContentError } from "@main/content/content-error";
import { sha256, shortDigest } from "@main/util/digest";
import type { PageBlock } from "@shared/content/page-document";
import type { SavedZolView } from "@shared/content/saved-views";
import type { ContentPage } from "@shared/content/types";
import type { PageTemplate } from "@shared/records/workspace-blueprint";
import { pageTemplateOf, readableTripTitle } from "@shared/records/workspace-experience";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { newPage, type PagePlan, pageTitle, recordPageId } from "./page-plan";
import { relatedRecordsView } from "./saved-view";

/**
 * What a template and its child pages have in common, so that `build` can lay out both.
 */
type PageShape = Pick<PageTemplate, "layout" | "sections" | "views">;

/** The page of a record with its child pages, as the workspace's blueprint lays them out. */
export function blueprintPagePlan(
  model: ZolModel,
  record: ZolRecord,
  now: number,
  parentId: string | null,
  existingPageId?: string,
): PagePlan & { pages: [ContentPage, ...ContentPage[]] } {
  const { reference } = record;
  const { blueprint } = model;
  const template = pageTemplateOf(model, reference.entity);
  if (!blueprint || !template) throw new WorkspaceContentError("unsupported");

  const pageId = existingPageId ?? recordPageId(reference);
  // The same page id and key give the same id each time, which lets a child name its parent by key
  // alone, whatever their order in the template.
  const childId = (key: string) => `${pageId}-${shortDigest(key)}`;
  const templateId = `blueprint/${blueprint.key}/${blueprint.version}/${reference.entity}`;
  // Taken over the whole template, children included, so the root and its children carry the same
  // digest and a change to one child alters it for all.
  const digest = sha256(JSON.stringify(template));
  const views: SavedZolView[] = [];
  // Also appends to the shared `views`, so the root's come first, then those of each child. Two
  // views on page "p" become "p-v0" and "p-v1".
  const build = (id: string, sourceId: string, shape: PageShape) => {
    const added = shape.views.map((view, index) => templateView(`${id}-v${index}`, model, record, view));
    views.push(...added);
    return {
      ...newPage(now),
      id,
      layout: shape.layout ?? "document",
      source: { kind: "template", id: sourceId, revision: 1, digest },
      queryViews: added.map((view) => ({ id: view.id })),
      ...writingSections(id, shape.sections),
    } satisfies Partial<ContentPage>;
  };

  const root: ContentPage = {
    ...build(pageId, templateId, template),
    parentId,
    title: pageTitle(readableTripTitle(record), reference.recordId),
    recordBinding: reference,
  };
  const children = template.children.map(
    (child): ContentPage => ({
      ...build(childId(child.key), `${templateId}/children/${child.key}`, child),
      parentId: child.parentKey === undefined ? pageId : childId(child.parentKey),
      title: pageTitle(child.label, child.key),
      operational: child.presentation ? { ...child.presentation, reference } : null,
    }),
  );
  return { pageId, pages: [root, ...children], views };
}

function templateView(
  id: string,
  model: ZolModel,
  { reference }: ZolRecord,
  view: PageTemplate["views"][number],
): SavedZolView {
  // The id alone is not enough: the query must also start from the kind of entity that this record
  // is.
  const query = model.queries.find(
    (entry) => entry.id === view.queryId && entry.contextEntity === reference.entity,
  );
  const entity = model.entities.find(({ key }) => key === query?.entity);
  // The sort field may be one that no column shows, so it is checked along with them.
  const fields = [...view.columns, ...(view.sort ? [view.sort.field] : [])];
  if (!query || !entity || !fields.every((field) => Object.hasOwn(entity.fields, field))) {
    throw new WorkspaceContentError("invalid");
  }
  return relatedRecordsView(id, model, reference, query, entity, view);
}

/** For each section its heading, a prompt, and an empty paragraph to write in. */
function writingSections(
  pageId: string,
  sections: PageTemplate["sections"],
): Pick<ContentPage, "document" | "body"> {
  // The same text is written twice, as blocks and as Markdown. The first section of page "p" gets
  // the blocks "p-h0", "p-q0" and "p-p0"; its empty paragraph has no counterpart in the body.
  const text = (content: string) => [{ type: "text" as const, text: content, styles: {} }];
  return {
    document: sections.flatMap(({ heading, prompt }, n): PageBlock[] => [
      { id: `${pageId}-h${n}`, type: "heading", props: { level: 2 }, content: text(heading), children: [] },
      { id: `${pageId}-q${n}`, type: "quote", props: {}, content: text(prompt), children: [] },
      { id: `${pageId}-p${n}`, type: "paragraph", props: {}, content: [], children: [] },
    ]),
    body: sections.map(({ heading, prompt }) => `## ${heading}\n\n> ${prompt}`).join("\n\n"),
  };
}
