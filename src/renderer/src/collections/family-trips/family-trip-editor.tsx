import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { useZolRead } from "@renderer/records/use-zol-read";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { useTranslation } from "react-i18next";
import { FamilyTripPlanEditor } from "./family-trip-plan-editor";
import { FamilyTripSourceSummary } from "./family-trip-source-summary";

interface FamilyTripEditorProps {
  workspaceId: string;
  reference: ZolReference;
  writable: boolean;
}

/** The page of one trip of a household. */
export function FamilyTripEditor({ workspaceId, reference, writable }: FamilyTripEditorProps) {
  const { t } = useTranslation();
  const read = useZolRead(workspaceId, `family-trip:${zolIdentity(reference)}`, () =>
    oruDesktop.zol.familyTravelTrip(workspaceId, reference.recordId),
  );
  const { value: detail, error, loading, refresh } = read;

  return (
    <>
      {error && (
        <Toolbar className="mb-6">
          <ZolErrorMessage error={error} />
          <Button size="short" disabled={loading} onClick={refresh}>
            {t("zol.refresh")}
          </Button>
        </Toolbar>
      )}
      {!detail && !error && <Waiting>{t("workspaceHub.loading")}</Waiting>}
      {detail?.sourceSummary && <FamilyTripSourceSummary detail={detail} />}
      {detail && !detail.sourceSummary && (
        <FamilyTripPlanEditor
          workspaceId={workspaceId}
          reference={reference}
          writable={writable}
          detail={detail}
          refresh={refresh}
        />
      )}
    </>
  );
}
