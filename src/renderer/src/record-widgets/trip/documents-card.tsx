/*
 * Lists the first documents of a trip and tells how many files it has. A document opens as a page
 * of its own, while the card and the link at its end lead to the notes tab.
 */
import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { LinkButton } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { WidgetCard } from "@renderer/records/widget-card";
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { tripDocuments } from "./trip-facts";
import type { TripWidgetProps } from "./trip-page";

const MAX_DOCUMENTS = 5;

/** What is written and kept about the trip. */
export function DocumentsCard({ trip, span }: TripWidgetProps) {
  const { t } = useTranslation();
  const { snapshot, page, openTab, selectPage } = trip;
  // Worked out from the shared snapshot and the page's id, so the card needs no read or waiting
  // state. The files are counted but not listed; with none, the link speaks of managing documents
  // instead.
  const { documents, files } = tripDocuments(snapshot, page.id);
  const openNotes = () => openTab("notes");
  return (
    <WidgetCard span={span} title={t("tripPage.documents")} onOpen={openNotes}>
      <p className="small quiet">{t(contentPrivacyLabel(snapshot.hosted))}</p>
      {documents.length === 0 && <p className="soft mt-3">{t("tripPage.emptyDocuments")}</p>}
      <Items className="mt-2">
        {documents.slice(0, MAX_DOCUMENTS).map(({ id, title }) => (
          <Item key={id} icon={FileText} title={title} onOpen={() => selectPage(id)} />
        ))}
      </Items>
      <LinkButton onClick={openNotes}>
        {files.length > 0 ? t("tripPage.files", { count: files.length }) : t("tripPage.manageDocuments")}
      </LinkButton>
    </WidgetCard>
  );
}
