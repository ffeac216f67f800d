import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Crumbs } from "@renderer/kit/crumbs";
import { Toolbar } from "@renderer/kit/toolbar";
import { followReference } from "@renderer/references/follow-reference";
import { recordOwnerForPage } from "@shared/content/record-owner";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { zolContentReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { pageAncestors } from "../board/page-tree";

interface PlaceBarProps {
  snapshot: ContentSnapshot;
  page: ContentPage;
  model: ZolModel | null;
  embedded: boolean;
  selectPage(id: string): void;
  /** At the right. */
  children: ReactNode;
}

/** Where the page stands among the others, and the record that it belongs to. */
export function PlaceBar({ snapshot, page, model, embedded, selectPage, children }: PlaceBarProps) {
  const { t } = useTranslation();
  const titles = new Map(snapshot.pages.map(({ id, title }) => [id, title]));
  const ancestors = pageAncestors(snapshot.pages, page.id)
    .toReversed()
    .map((id) => ({ key: id, name: titles.get(id) ?? "", onOpen: () => selectPage(id) }));
  const owner = recordOwnerForPage(snapshot.pages, page.id)?.recordBinding;

  function openOwner() {
    if (!owner) return;
    if (!model || !page.operational) return followReference(zolContentReference(owner));
    const { section } = page.operational;
    const tab = section === "advisor-notes" ? "notes" : section;
    return openWorkspaceRecord(snapshot.workspaceId, model.label ?? "", owner, tab);
  }

  return (
    <Toolbar className="-mx-2 min-h-12 py-2">
      {!embedded && (
        <Crumbs
          label={t("workspacePages.breadcrumb")}
          trail={[{ key: "pages", name: t("workspacePages.pages") }, ...ancestors]}
        />
      )}
      <Toolbar className="end gap-0">
        {!embedded && owner && (
          <Button variant="bare" size="short" onClick={openOwner}>
            {t("workspaceHub.openLinkedRecord")}
          </Button>
        )}
        {children}
      </Toolbar>
    </Toolbar>
  );
}
