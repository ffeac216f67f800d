import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { LinkButton } from "@renderer/kit/button";
import { Meta } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { WidgetCard } from "@renderer/records/widget-card";
import { recordPageExcerpt } from "@shared/content/record-excerpt";
import { FileText, Lock } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { ClientWidgetProps } from "./client-page";

/** The beginning of the page's own writing, and the pages under it. */
export function NotesCard({ client, span }: ClientWidgetProps) {
  const { t } = useTranslation();
  const { snapshot, page, selectPage, editNotes } = client;
  const excerpt = recordPageExcerpt(page, t);
  const subpages = snapshot.pages.filter(({ parentId, trashRootId }) => parentId === page.id && !trashRootId);
  return (
    <WidgetCard span={span} title={t("clientPage.notes")} onOpen={editNotes}>
      <Meta small>
        <span>
          <Lock className="icon tiny" />
          {t(contentPrivacyLabel(snapshot.hosted))}
        </span>
      </Meta>
      <p className="soft mt-3 wrap-anywhere">{excerpt || t("clientPage.noNotes")}</p>
      {subpages.length > 0 && (
        <Items className="mt-2">
          {subpages.map(({ id, title }) => (
            <Item key={id} icon={FileText} title={title} onOpen={() => selectPage(id)} />
          ))}
        </Items>
      )}
      <LinkButton onClick={editNotes}>
        {t(excerpt ? "clientPage.editNotes" : "clientPage.addNotes")}
      </LinkButton>
    </WidgetCard>
  );
}
