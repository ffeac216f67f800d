/*
 * Warns in the packages view when the quon engine runs in an untrusted workspace, and offers to
 * grant the trust there.
 */
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useWorkspaceTrust } from "@renderer/permissions/use-workspace-trust";
import { useAppStore } from "@renderer/store/app-store";
import { ShieldAlert } from "lucide-react";
import { useTranslation } from "react-i18next";

/** Quon starts without its plugins in a folder that nobody has trusted, and would say nothing of it. */
export function PluginTrust() {
  const isQuon = useAppStore((state) => state.oruEngine === "quon");
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  // The key mounts a new notice for another workspace, so that a failure from the last one isn't
  // carried over.
  return isQuon && workspaceId !== undefined && <TrustNotice key={workspaceId} />;
}

function TrustNotice() {
  const { t } = useTranslation();
  const { trust, busy, failure, grant } = useWorkspaceTrust(true);
  // The notice goes as soon as the hook reports another state. After a failed grant it stays, with
  // the failure as its text and the button ready for another go.
  if (trust !== "untrusted") return null;
  return (
    <Notice
      slim
      variant={failure ? "bad" : "warn"}
      icon={ShieldAlert}
      className="mt-3"
      action={
        <Button size="short" busy={busy} onClick={grant}>
          {t("permissionRules.trustWorkspaceButton")}
        </Button>
      }
    >
      {failure ?? t("packages.trustNeeded")}
    </Notice>
  );
}
