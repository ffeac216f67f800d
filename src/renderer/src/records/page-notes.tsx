import { contentPrivacyLabel, isShared } from "@renderer/hosted/content-privacy";
import { LinkButton } from "@renderer/kit/button";
import { Meta } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { recordPageExcerpt } from "@shared/content/record-excerpt";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { FileText, Lock } from "lucide-react";
import { useTranslation } from "react-i18next";

interface PageNotesProps {
  snapshot: ContentSnapshot;
  /** The record's. */
  page: ContentPage;
  /** Stands for notes that nobody has written yet. */
  emptyHint: string;
  selectPage(id: string): void;
  /** Leads to the writing itself. */
  editNotes(): void;
}

/** The beginning of what is written on the page of a record, and the pages under it. */
export function PageNotes({ snapshot, page, emptyHint, selectPage, editNotes }: PageNotesProps) {
  const { t } = useTranslation();
  const excerpt = recordPageExcerpt(page, t);
  const subpages = snapshot.pages.filter(({ parentId, trashRootId }) => parentId === page.id && !trashRootId);
  return (
    <>
      <Meta small>
        <span>
          {!isShared(snapshot.hosted) && <Lock className="icon tiny" />}
          {t(contentPrivacyLabel(snapshot.hosted))}
        </span>
      </Meta>
      <p className="soft mt-3 wrap-anywhere">{excerpt || emptyHint}</p>
      {subpages.length > 0 && (
        <Items className="mt-2">
          {subpages.map(({ id, title }) => (
            <Item key={id} icon={FileText} title={title} onOpen={() => selectPage(id)} />
          ))}
        </Items>
      )}
      <LinkButton className="mt-3" onClick={editNotes}>
        {t(excerpt ? "clientPage.editNotes" : "clientPage.addNotes")}
      </LinkButton>
    </>
  );
}
