import { NotBuiltPanel } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function SubagentPanel({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  return <NotBuiltPanel unbuilt="subagent-panel" name={t("chat.toolbar.subagents")} onClose={onClose} />;
}
