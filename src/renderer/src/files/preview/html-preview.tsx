import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { useChatVisible } from "@renderer/store/interface/visibility";
import { usePanelRoot } from "@renderer/store/workspaces/panel-root";
import { formatIpcError } from "@renderer/util/ipc-error";
import { pathsEqual } from "@shared/files/path-compare";
import { HTML_PREVIEW_PARTITION } from "@shared/shell/preview-element";
import { createStaleGuard } from "@shared/util/stale-guard";
import { ShieldAlert } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { EmbeddedView } from "./embedded-view";
import { toFileUrl } from "./file-url";

type Trust = "asking" | "unknown" | "trusted" | "untrusted";

function useWorkspaceTrust() {
  const [trust, setTrust] = useState<Trust>("asking");
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const [guard] = useState(createStaleGuard);
  const chatVisible = useChatVisible();

  const ask = useCallback(async () => {
    const isLatest = guard.begin();
    const status = await oruDesktop.permissionRules.workspaceStatus().catch(() => null);
    if (isLatest()) setTrust(status ? (status.trusted ? "trusted" : "untrusted") : "unknown");
  }, [guard]);

  // Trust can be given and taken in the settings, while the chat is hidden.
  useEffect(() => {
    if (chatVisible) void ask();
  }, [chatVisible, ask]);

  async function grant() {
    if (busy) return;
    setBusy(true);
    setFailure(null);
    await useAppStore
      .getState()
      .inShownWorkspace(() => oruDesktop.permissionRules.setWorkspaceTrust(true))
      .catch((error) => setFailure(formatIpcError(error)));
    await ask();
    setBusy(false);
  }

  return { trust, busy, failure, grant };
}

/** The page as it is on the disk. The host settles its rights when the view is made, so other rights take a new view. */
export function HtmlPreview({ target, diskVersion }: { target: PreviewTarget; diskVersion: number }) {
  const { t } = useTranslation();
  const { trust, busy, failure, grant } = useWorkspaceTrust();
  const folder = useAppStore((state) => state.activeWorkspace?.path);
  const root = usePanelRoot();
  // Trusting a linked task trusts its main repository, and none of the others.
  const isOtherRepository = root !== null && folder !== undefined && !pathsEqual(root, folder);
  if (trust === "asking") return null;

  const trustButton = trust === "untrusted" && !isOtherRepository && (
    <LinkButton className="text-primary underline" aria-busy={busy} onClick={grant}>
      {t("permissionRules.trustWorkspaceButton")}
    </LinkButton>
  );
  return (
    <>
      {(trust === "untrusted" || isOtherRepository) && (
        <Notice slim variant="warn" icon={ShieldAlert} className="mx-2 mb-2 flex-none">
          {t("files.preview.scriptsDisabledNotice")} {trustButton}
        </Notice>
      )}
      {failure && (
        <Notice slim variant="bad" className="mx-2 mb-2 flex-none">
          {failure}
        </Notice>
      )}
      <EmbeddedView
        key={`${trust} ${diskVersion}`}
        partition={HTML_PREVIEW_PARTITION}
        src={toFileUrl(target.path)}
        label={target.name}
      />
    </>
  );
}
