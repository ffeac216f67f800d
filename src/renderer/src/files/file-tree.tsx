import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function FileTree() {
  const { t } = useTranslation();
  return <NotBuilt name={t("chat.toolbar.fileTree")} />;
}
