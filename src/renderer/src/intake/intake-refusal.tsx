/*
 * Shows the translated reason in a toast at the left, whose close link only calls back, so the
 * owner of the refusal has to clear it.
 */
import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";

/** Why an import could not begin. */
export function IntakeRefusal({ reason, onClose }: { reason: TextKey; onClose(): void }) {
  const { t } = useTranslation();
  return (
    <div className="popover toast right-auto left-4">
      <Notice variant="bad" action={<LinkButton onClick={onClose}>{t("workspaceContent.close")}</LinkButton>}>
        {t(reason)}
      </Notice>
    </div>
  );
}
