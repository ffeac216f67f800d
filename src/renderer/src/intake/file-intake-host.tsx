import { LinkButton } from "@renderer/kit/button";
import { DropOverlay } from "@renderer/kit/drop-overlay";
import { Notice } from "@renderer/kit/notice";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import type { TextKey } from "@shared/i18n/translate";
import { FileInput } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useFileIntake } from "./file-intake";
import { useFileDrag } from "./use-file-drag";

const IntakeWizard = dialogOnDemand(async () => (await import("./wizard/intake-wizard")).IntakeWizard);

/** Takes in the files that are dropped on the window, and shows the open import. */
export function FileIntakeHost() {
  const { t } = useTranslation();
  const { request, close } = useFileIntake();
  const [refusal, setRefusal] = useState<TextKey | null>(null);

  const dragging = useFileDrag(async (workspaceId, files) => {
    // Its rules would bring their library into the first load.
    const { launchIntake, refusalText } = await import("./launch-intake");
    await launchIntake(workspaceId, undefined, files).catch((error) => setRefusal(refusalText(error)));
  });

  return (
    <>
      {dragging && <DropOverlay icon={FileInput} title={t("intake.drop")} />}
      {refusal && (
        <div className="popover toast right-auto left-4">
          <Notice
            variant="bad"
            action={<LinkButton onClick={() => setRefusal(null)}>{t("workspaceContent.close")}</LinkButton>}
          >
            {t(refusal)}
          </Notice>
        </div>
      )}
      {request && <IntakeWizard key={request.nonce} request={request} onClose={close} />}
    </>
  );
}
