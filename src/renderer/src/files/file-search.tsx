import { NotBuiltDialog } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function FileSearch({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  return (
    <NotBuiltDialog unbuilt="file-search" name={t("chat.searchWorkspace.ariaLabel")} onClose={onClose} />
  );
}
