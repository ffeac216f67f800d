import { NotBuiltDialog, NotBuiltPanel } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

/** Docked, or `embedded` as the whole main pane. */
export function WorkflowNavigator({ embedded, onClose }: { embedded?: boolean; onClose(): void }) {
  const { t } = useTranslation();
  const Placeholder = embedded ? NotBuiltPanel : NotBuiltDialog;
  return <Placeholder unbuilt="workflow-navigator" name={t("calm.workflows")} onClose={onClose} />;
}
