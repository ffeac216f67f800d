/*
 * Shows the store's storedConversation read-only in a long dialog, under a notice that names the
 * folder that is missing and offers to choose another. The dialog depends on the store: it renders
 * nothing while no conversation is stored there, and onClose is left to the parent.
 */
import { LinkButton } from "@renderer/kit/button";
import { LongDialog } from "@renderer/kit/long-dialog";
import { Notice } from "@renderer/kit/notice";
import { getSessionTitle } from "@renderer/sessions/session-title";
import { useAppStore } from "@renderer/store/app-store";
import { useTranslation } from "react-i18next";
import { ReadOnlyMessages } from "./list/read-only-messages";

/** A conversation without its folder. It can be read here, and go on in another folder. */
export function StoredConversation({ onClose }: { onClose(): void }) {
  const { t } = useTranslation();
  const stored = useAppStore((state) => state.storedConversation);
  // This return must stay below the hooks, which have to run in the same order on every render.
  if (!stored) return null;
  const { name, sessionId, preview, projectPath, projectName } = stored.session;

  // The action is read from the store on click, so the button needs no subscription.
  const chooseFolder = (
    <LinkButton
      className="flex-none font-medium"
      data-autofocus
      onClick={() => useAppStore.getState().continueStoredConversation()}
    >
      {t("sidebar.workspaceMenu.changeFolder")}
    </LinkButton>
  );
  return (
    <LongDialog
      title={getSessionTitle(name, sessionId, preview)}
      eyebrow={projectName}
      // Reversed, so that it opens at its end.
      className="[&>.body]:flex [&>.body]:flex-col-reverse"
      onClose={onClose}
      above={
        <Notice className="whitespace-pre-wrap" action={chooseFolder}>
          {t("errors.oru.cwdMissing", { cwd: projectPath })}
        </Notice>
      }
    >
      <div className="flex-none" role="log" aria-label={t("calm.conversation")} aria-live="off">
        <ReadOnlyMessages messages={stored.messages} />
      </div>
    </LongDialog>
  );
}
