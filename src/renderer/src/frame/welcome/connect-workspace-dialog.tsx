import { NotBuiltDialog } from "@renderer/kit/not-built";
import { useTranslation } from "react-i18next";

export type ConnectMode = "create" | "connect" | "invite";

/** Signing in needs the hosted service, which the host doesn't speak to yet. */
export function ConnectWorkspaceDialog({ mode, close }: { mode: ConnectMode; close(): void }) {
  const { t } = useTranslation();
  return (
    <NotBuiltDialog
      unbuilt="connect-workspace"
      name={t(mode === "invite" ? "onboarding.join" : "onboarding.connectTitle")}
      onClose={close}
    />
  );
}
