import { NotBuiltDialog } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function FileSearch({ isOpen, onClose }: { isOpen: boolean; onClose(): void }) {
  const { t } = useTranslation();
  return isOpen && <NotBuiltDialog name={t("chat.searchWorkspace.ariaLabel")} onClose={onClose} />;
}
