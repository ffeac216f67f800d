import { contentPrivacyLabel } from "@renderer/hosted/content-privacy";
import { Button } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { useAppStore } from "@renderer/store/app-store";
import { discardQuestion } from "@renderer/store/interface/confirm-slice";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { TextKey } from "@shared/i18n/translate";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";
import type { PageRole } from "./page-role";
import type { PageWriting } from "./use-page-writing";

interface PageStatusProps extends Pick<ContentProps, "run"> {
  writing: PageWriting;
  role: PageRole;
  hosted: HostedBinding | undefined;
  embedded: boolean;
  busy: boolean;
  canWrite: boolean;
}

function statusText({ writing, role, hosted, embedded }: PageStatusProps): TextKey {
  if (writing.hasDraft) {
    if (writing.draftFailed) return "workspaceContent.draftFailed";
    return hosted ? "hosted.localDraft" : "workspacePages.unsaved";
  }
  if (hosted) return "hosted.saved";
  if (embedded) return "recordNotebook.saved";
  if (role.isProfile) return "recordNotebook.privacy";
  return role.isLibraryHub ? "travelLibraryHub.pageStatus" : "workspacePages.saved";
}

/** Whether the page is saved, and the way to save it. */
export function PageStatus(props: PageStatusProps) {
  const { t } = useTranslation();
  const { writing, role, hosted, busy, canWrite, run } = props;
  if (role.isRich && !writing.hasDraft && !hosted) return null;
  /** The button comes right after the title at the keyboard, and what is discarded can't be brought back. */
  async function discard() {
    if (!(await useAppStore.getState().requestConfirm(discardQuestion()))) return;
    writing.discard();
    // Why it was refused goes with it.
    void run(async () => ({ ok: true, value: null }));
  }

  const words = [t(statusText(props)), hosted && t(contentPrivacyLabel(hosted))];
  return (
    <Toolbar className="mt-1 mb-4 min-h-7" data-beside-text>
      <p className="small quiet" role="status">
        {words.filter(Boolean).join(" · ")}
      </p>
      {writing.hasDraft && canWrite && (
        <Toolbar className="end">
          <Button variant="bare" size="short" disabled={busy} onClick={discard}>
            {t("workspaceContent.discardDraft")}
          </Button>
          <Button
            variant="primary"
            size="short"
            // A press on a disabled button takes the keyboard away.
            className="disabled:pointer-events-none"
            disabled={busy || writing.inConflict || !writing.page.title.trim()}
            onClick={writing.save}
          >
            {t("workspaceContent.savePage")}
          </Button>
        </Toolbar>
      )}
    </Toolbar>
  );
}

/** Tells that a draft is kept which the page doesn't show. */
export function HiddenDraft({ writing }: { writing: PageWriting }) {
  const { t } = useTranslation();
  const { pendingDraft, waitingDraft, draftFailed, resume } = writing;
  if (!pendingDraft && !waitingDraft) return null;
  return (
    <Notice
      className="my-3"
      action={
        pendingDraft && (
          <Button size="short" onClick={resume}>
            {t("hosted.resumeDraft")}
          </Button>
        )
      }
    >
      {t(draftFailed ? "workspaceContent.draftFailed" : "hosted.pendingDraft")}
    </Notice>
  );
}
