import { NotBuiltPanel } from "@renderer/kit/not-built";
import { useAppStore } from "@renderer/store/app-store";
import { useTranslation } from "react-i18next";

export function TerminalPanel() {
  const { t } = useTranslation();
  const open = useAppStore((state) => state.terminalOpen);
  const toggleTerminal = useAppStore((state) => state.toggleTerminal);
  if (!open) return null;
  return (
    <div className="flex max-h-[35vh] overflow-auto border-border border-t">
      <NotBuiltPanel unbuilt="terminal-panel" name={t("chat.toolbar.terminal")} onClose={toggleTerminal} />
    </div>
  );
}
