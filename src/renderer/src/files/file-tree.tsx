import { NotBuilt } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function FileTree() {
  const { t } = useTranslation();
  return <NotBuilt unbuilt="file-tree" name={t("chat.toolbar.fileTree")} />;
}
