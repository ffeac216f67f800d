import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { LinkButton } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { ReadError } from "@renderer/records/read-error";
import { useZolRead } from "@renderer/records/use-zol-read";
import { recordPageExcerpt } from "@shared/content/record-excerpt";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { PersonPagePresentation } from "@shared/records/page-presentations";
import type { ZolModel } from "@shared/records/zol-model";
import { FileText } from "lucide-react";
import { useTranslation } from "react-i18next";
import { PersonProfileWidgets } from "./person-profile-widgets";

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
  const { value, error, refresh } = useZolRead(
    workspaceId,
    `person-page:${zolIdentity(reference)}:${model.modelDigest}`,
    () => oruDesktop.zol.record(workspaceId, reference),
  );
  return (
    <div className="mb-10" data-navigation-ready={!!(value || error)}>
      {error && <ReadError error={error} refresh={refresh} />}
      {!value && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {value && (
        // Only hidden, since an open form hangs on it.
        <div hidden={!!error}>
          <PersonProfileWidgets
            workspaceId={workspaceId}
            model={model}
            record={value.record}
            presentation={presentation}
            pageMode
            notes={<PageNotes {...props} />}
          />
        </div>
      )}
    </div>
  );
}

/** The beginning of the page's own writing, and what lies under the page. */
function PageNotes({ snapshot, page, selectPage, editNotes }: PersonPageWidgetsProps) {
  const { t } = useTranslation();
  const excerpt = recordPageExcerpt(page, t);
  const subpages = snapshot.pages.filter(({ parentId, trashRootId }) => parentId === page.id && !trashRootId);
  return (
    <div className="grid justify-items-start gap-2">
      <p className="small quiet">{t(contentPrivacyLabel(snapshot.hosted))}</p>
      <p className="read wrap-anywhere">{excerpt || t("recordProfile.createHint")}</p>
      <Items className="w-full">
        {subpages.map(({ id, title }) => (
          <Item key={id} icon={FileText} title={title} onOpen={() => selectPage(id)} />
        ))}
      </Items>
      <LinkButton onClick={editNotes}>
        {t(excerpt ? "clientPage.editNotes" : "clientPage.addNotes")}
      </LinkButton>
    </div>
  );
}
