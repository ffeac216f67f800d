import { Button } from "@renderer/kit/button";
import { RestorePageLink } from "@renderer/records/restore-page-link";
import { ZolErrorMessage } from "@renderer/records/zol-error-message";
import { useCall } from "@renderer/util/use-call";
import type { ZolReference } from "@shared/content/workspace-references";
import { useTranslation } from "react-i18next";

interface ProvisionRecordPagesProps {
  workspaceId: string;
  reference: ZolReference;
  created(): void;
}

/** Sets up the pages that records of this kind come with. */
export function ProvisionRecordPages({ workspaceId, reference, created }: ProvisionRecordPagesProps) {
  const { t } = useTranslation();
  const { busy, error, trashedPageId, call } = useCall();
  async function provision() {
    const reply = await call(() => oruDesktop.zol.provisionPages(workspaceId, reference));
    if (reply?.ok) created();
  }
  return (
    <div className="grid justify-items-center gap-2">
      <Button variant="primary" disabled={busy} onClick={provision}>
        {t("zolCreate.setupPages")}
      </Button>
      {error && <ZolErrorMessage error={error} />}
      {trashedPageId && (
        <RestorePageLink workspaceId={workspaceId} pageId={trashedPageId} retry={provision} />
      )}
    </div>
  );
}
