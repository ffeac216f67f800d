/*
 * Shows the widgets of a person whose record the caller has read already, so there is no loading
 * or error state here. The place for notes holds a compact shortcut to the record's page instead
 * of the notes themselves.
 */
import { RecordPageShortcut } from "@renderer/records/record-page-shortcut";
import type { PersonPagePresentation } from "@shared/records/page-presentations";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import { useTranslation } from "react-i18next";
import { PersonWidgets } from "./person-widgets";

interface PersonProfileWidgetsProps {
  workspaceId: string;
  model: ZolModel;
  /** The person. */
  record: ZolRecord;
  presentation: PersonPagePresentation;
}

/** The live profile on the page of a person's record, whose head has the name already. */
export function PersonProfileWidgets({
  workspaceId,
  model,
  record,
  presentation,
}: PersonProfileWidgetsProps) {
  const { t } = useTranslation();
  const place = { workspaceId, model };
  // `filter` copies the list, so the shared presentation keeps its identity widget for other
  // views.
  return (
    <section aria-label={t("personPage.title")}>
      <PersonWidgets
        {...place}
        record={record}
        widgets={presentation.widgets.filter(({ kind }) => kind !== "identity")}
        notes={<RecordPageShortcut {...place} reference={record.reference} title={record.title} compact />}
      />
    </section>
  );
}
