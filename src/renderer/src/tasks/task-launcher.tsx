import { NotBuiltDialog } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function TaskLauncher({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  return <NotBuiltDialog unbuilt="task-launcher" name={t("calm.newTask")} onClose={onClose} />;
}
