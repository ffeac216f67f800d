import { LinkButton } from "@renderer/kit/button";
import { DropOverlay } from "@renderer/kit/drop-overlay";
import { Notice } from "@renderer/kit/notice";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { FileInput } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useFileIntake } from "./file-intake";
import { useFileDrag } from "./use-file-drag";

const IntakeWizard = dialogOnDemand(async () => (await import("./wizard/intake-wizard")).IntakeWizard);

/** Takes in the files that are dropped on the window, and shows the open import. */
export function FileIntakeHost() {
  const { t } = useTranslation();
  const { request, refusal, close } = useFileIntake();

  const dragging = useFileDrag(async (workspaceId, files) => {
    // Its rules would bring their library into the first load.
    const { launchIntake } = await import("./launch-intake");
    await launchIntake(workspaceId, undefined, files);
  });

  return (
    <>
      {dragging && <DropOverlay icon={FileInput} title={t("intake.drop")} />}
      {refusal && (
        <div className="popover toast right-auto left-4">
          <Notice
            variant="bad"
            action={
              <LinkButton onClick={() => useFileIntake.setState({ refusal: null })}>
                {t("workspaceContent.close")}
              </LinkButton>
            }
          >
            {t(refusal)}
          </Notice>
        </div>
      )}
      {request && <IntakeWizard key={request.nonce} request={request} onClose={close} />}
    </>
  );
}
