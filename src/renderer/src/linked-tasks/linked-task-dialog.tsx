import { NotBuiltDialog } from "@renderer/kit/not-built";
import { useAppStore } from "@renderer/store/app-store";
import { useTranslation } from "react-i18next";

export function LinkedTaskDialog({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const view = useAppStore((state) => state.linkedTaskDialog?.view);
  const name = t(view === "start" ? "repoSets.start.title" : "repoSets.edit.newTitle");
  return <NotBuiltDialog unbuilt="linked-task-dialog" name={name} onClose={onClose} />;
}
