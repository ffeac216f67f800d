import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { useWorkspaceTrust } from "@renderer/permissions/use-workspace-trust";
import { useAppStore } from "@renderer/store/app-store";
import type { PreviewTarget } from "@renderer/store/interface/preview-slice";
import { useChatVisible } from "@renderer/store/interface/visibility";
import { usePanelRoot } from "@renderer/store/workspaces/panel-root";
import { pathsEqual } from "@shared/files/path-compare";
import { HTML_PREVIEW_PARTITION } from "@shared/shell/preview-element";
import { ShieldAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import { EmbeddedView } from "./embedded-view";
import { toFileUrl } from "./file-url";

/** The page as it is on the disk. The host settles its rights when the view is made, so other rights take a new view. */
export function HtmlPreview({ target, diskVersion }: { target: PreviewTarget; diskVersion: number }) {
  const { t } = useTranslation();
  const { trust, busy, failure, grant } = useWorkspaceTrust(useChatVisible());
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
