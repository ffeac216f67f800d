/*
 * Puts the page's notes in a card. The whole client object is spread into PageNotes, so the fields
 * of ClientPage double as its props, and opening the card leads to editNotes.
 */
import { PageNotes } from "@renderer/records/page-notes";
import { WidgetCard } from "@renderer/records/widget-card";
import { useTranslation } from "react-i18next";
import type { ClientWidgetProps } from "./client-page";

/** What the advisor has written about the client. */
export function NotesCard({ client, span }: ClientWidgetProps) {
  const { t } = useTranslation();
  return (
    <WidgetCard span={span} title={t("clientPage.notes")} onOpen={client.editNotes}>
      <PageNotes {...client} emptyHint={t("clientPage.noNotes")} />
    </WidgetCard>
  );
}
