/*
 * Reads the person that a page is bound to and shows their widgets, with the page's own notes
 * among them. The record comes from the host, while the choice of widgets comes from
 * `presentation`. An earlier value stays mounted when the current read has none, so the error or
 * the loading state can show without tearing down an open form.
 */
import { Waiting } from "@renderer/kit/waiting";
import { PageNotes } from "@renderer/records/page-notes";
import { ReadError } from "@renderer/records/read-error";
import { RecordBand } from "@renderer/records/record-band";
import { useZolRead } from "@renderer/records/use-zol-read";
import { useKeptValue } from "@renderer/util/use-kept-value";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { PersonPagePresentation } from "@shared/records/page-presentations";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { PersonWidgets } from "./person-widgets";

interface PersonPageWidgetsProps {
  snapshot: ContentSnapshot;
  page: ContentPage;
  /** The person that the page is bound to. */
  reference: ZolReference;
  model: ZolModel;
  presentation: PersonPagePresentation;
  selectPage(id: string): void;
  /** Leads to the writing of the page itself. */
  editNotes(): void;
}

/** The live profile of a person, above what is written about them. */
export function PersonPageWidgets(props: PersonPageWidgetsProps) {
  const { t } = useTranslation();
  const { snapshot, reference, model, presentation } = props;
  const { workspaceId } = snapshot;
  // Made of the person and the model digest, the key changes when either does. The prefix names
  // this kind of read.
  const read = useZolRead(workspaceId, `person-page:${zolIdentity(reference)}:${model.modelDigest}`, () =>
    oruDesktop.zol.record(workspaceId, reference),
  );
  // Two values are in play from here on: `read.value` decides what is visible, the kept one what
  // is mounted. Using `read.value` for both would unmount the widgets, and the form with them,
  // whenever it is empty.
  const value = useKeptValue(read.value);
  const { error, loading, refresh } = read;
  return (
    <>
      {!read.value && <ReadError {...read} />}
      {!value && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value && (
        // Only hidden, since an open form hangs on it.
        <div hidden={!read.value}>
          <RecordBand
            workspaceId={workspaceId}
            model={model}
            label={t("personPage.title")}
            source={t("personPage.linkedWidgets")}
            templateTitle={t("personPage.templateTitle")}
            error={error}
            loading={loading}
            refresh={refresh}
          >
            <PersonWidgets
              workspaceId={workspaceId}
              model={model}
              record={value.record}
              widgets={presentation.widgets}
              notes={<PageNotes {...props} emptyHint={t("recordProfile.createHint")} />}
            />
          </RecordBand>
        </div>
      )}
    </>
  );
}
