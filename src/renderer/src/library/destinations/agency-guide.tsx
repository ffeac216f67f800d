import { openWorkspacePage } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { readLocal } from "@renderer/util/local-storage";
import type { ZolReference } from "@shared/content/workspace-references";
import type { GuidePage } from "@shared/records/travel-library";
import { useTranslation } from "react-i18next";
import { GuideExcerpt } from "../guide-excerpt";
import { DestinationNote, destinationNoteKey } from "./destination-note";

interface AgencyGuideProps {
  workspaceId: string;
  name: string;
  reference: ZolReference;
  guide: GuidePage | null;
  isWriting: boolean;
  setWriting(isWriting: boolean): void;
}

/** What the workspace itself has written on a place. */
export function AgencyGuide({
  workspaceId,
  name,
  reference,
  guide,
  isWriting,
  setWriting,
}: AgencyGuideProps) {
  const { t } = useTranslation();
  return (
    <section>
      <Head title={t("destinations.agencyGuide")} line={t("destinations.guideHint")} />
      {guide && <GuideState guide={guide} />}
      {guide && guide.state !== "trashed" && (
        <Button
          variant={isWriting ? undefined : "primary"}
          onClick={() => openWorkspacePage(workspaceId, name, guide.id)}
        >
          {t("destinations.openGuide")}
        </Button>
      )}
      {!isWriting && (!guide || readLocal(destinationNoteKey(workspaceId, reference))) && (
        <Button variant="primary" onClick={() => setWriting(true)}>
          {t("destinations.addNote")}
        </Button>
      )}
      {/* Also once another member's guide is there, which must not take away what is typed. */}
      {isWriting && (
        <DestinationNote
          workspaceId={workspaceId}
          name={name}
          reference={reference}
          close={() => setWriting(false)}
        />
      )}
    </section>
  );
}

function GuideState({ guide: { state, body } }: { guide: GuidePage }) {
  const { t } = useTranslation();
  if (state !== "ready")
    return (
      <Notice variant="plain" className="mb-3">
        {t(state === "trashed" ? "destinations.trashedGuide" : "destinations.unavailableGuide")}
      </Notice>
    );
  return <GuideExcerpt body={body} />;
}
