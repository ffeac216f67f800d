import { NotBuiltPanel } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export function DiffViewer({ onClose }: { onClose?(): void }) {
  const { t } = useTranslation();
  return <NotBuiltPanel unbuilt="diff-viewer" name={t("chat.toolbar.diffViewer")} onClose={onClose} />;
}
