import { contentErrorText, outgrownFile } from "@renderer/content/content-errors";
import { canEditHostedContent } from "@renderer/content/content-rights";
import { openConnectionSettings } from "@renderer/content/guarded-navigation";
import { OtherPersonalContent } from "@renderer/hosted/other-personal-content";
import { useSignInAgain } from "@renderer/hosted/sign-in-again";
import { useContentConnection } from "@renderer/hosted/use-hosted-connection";
import { LinkButton } from "@renderer/kit/button";
import { Notice } from "@renderer/kit/notice";
import { onDemand } from "@renderer/kit/on-demand";
import { Page } from "@renderer/kit/page";
import { Waiting } from "@renderer/kit/waiting";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { LastReadsContext } from "@renderer/records/last-reads";
import { useZolModel } from "@renderer/records/use-zol-read";
import { useAppStore } from "@renderer/store/app-store";
import type { ReadState } from "@renderer/util/read-lifecycle";
import type { ContentCommand } from "@shared/content/content-command";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { MAX_BLOCKS } from "@shared/content/page-document";
import { flattenBlocks } from "@shared/content/reference-blocks";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { use, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { ContentBoard } from "./board/content-board";
import { FirstRun } from "./first-run";
import { type ContentProps, createSnapshotStore, type PanelProps } from "./snapshot-store";

const IntakeFilesPanel = onDemand(async () => (await import("./files/intake-files-panel")).IntakeFilesPanel);

/** Pages that are there at once can be written at once, or they would swallow letters. */
function useKnownConnection(workspaceId: string) {
  const lastReads = use(LastReadsContext);
  const activeId = useAppStore((state) => state.activeWorkspace?.id);
  const key = JSON.stringify([workspaceId, activeId, "connection"]);
  return useContentConnection(workspaceId, {
    first: () => lastReads?.first(key, null) as ReadState<HostedConnection | null> | undefined,
    onSettled: (state) => lastReads?.keep(workspaceId, key, state),
  });
}

export function ContentLoader({ workspaceId, ...panel }: PanelProps & { workspaceId: string }) {
  const { t } = useTranslation();
  const lastReads = use(LastReadsContext);
  const [{ store, run, runAnew, inTurn, follow, load }] = useState(() => {
    // A page that was made elsewhere since isn't among them, and another one would stand in its place.
    const wantedId = panel.pageId ?? useContentNavigation.getState().target?.pageId;
    return createSnapshotStore(
      workspaceId,
      lastReads,
      ({ pages }) => !wantedId || pages.some(({ id }) => id === wantedId),
    );
  });
  const { snapshot, error, busy, backupSaved } = useStore(store);
  const { connection, refresh: checkConnection } = useKnownConnection(workspaceId);
  const canWrite = canEditHostedContent(snapshot?.hosted, connection);
  /** The page that was last to be saved. */
  const [saved, setSaved] = useState({ id: "", lines: 0 });
  /** Whoever begins with a blank page goes on with its name. */
  const [beginsBlank, setBeginsBlank] = useState(false);
  const shownId = useContentNavigation((state) => state.displayed?.pageId) ?? saved.id;
  useEffect(() => follow(), [follow]);

  async function command(change: ContentCommand) {
    if (!canWrite) return false;
    const { id = "", document = null } = change.type === "save-page" ? change : {};
    setSaved({ id, lines: flattenBlocks(document ?? []).length });
    setBeginsBlank(panel.mode === "pages" && change.type === "initialize" && change.starter === "blank");
    const send = () => oruDesktop.content.command(workspaceId, change);
    if (change.type !== "save-page" && change.type !== "set-page-views") return runAnew(send);
    return run(async () => {
      const reply = await send();
      if (reply.ok || reply.error === "offline") return reply;
      // It may have been refused for what somebody else has done to the page.
      await load();
      const page = store.getState().snapshot?.pages.find(({ id }) => id === change.id);
      return page?.trashRootId ? { ok: false, error: "trashed" } : reply;
    });
  }

  // The right to write rests on the connection.
  const retry = () => Promise.all([run(() => oruDesktop.content.get(workspaceId)), checkConnection()]);
  const { signIn, dialog } = useSignInAgain(
    connection,
    () => void openConnectionSettings(workspaceId, connection?.workspaceName ?? workspaceId),
  );

  const total = error === "limit" ? snapshot?.pages.length : undefined;
  /** The page itself then asks what is to become of the draft. */
  const savedInTrash = error === "trashed" && saved.id !== "";
  const file = outgrownFile(error ?? "");
  const isTooLong = error === "invalid" && saved.lines > MAX_BLOCKS;

  const content = snapshot && { snapshot, busy, canWrite, command, run: runAnew, inTurn };
  return (
    <div className="flex min-h-0 flex-1 flex-col">
      {error && !savedInTrash && !(isTooLong && shownId !== saved.id) && (
        <Notice
          variant="bad"
          className="mx-4 mt-3"
          action={
            // Trying again helps nobody who is signed out.
            error === "sign-in-again" && connection ? (
              <LinkButton onClick={signIn}>{t("hosted.signInAgain")}</LinkButton>
            ) : (
              <LinkButton onClick={retry}>{t("workspaceContent.retry")}</LinkButton>
            )
          }
        >
          {isTooLong
            ? t("workspaceContent.errors.lines", { total: saved.lines })
            : file
              ? t("workspaceContent.errors.outgrown", { file })
              : t(contentErrorText(error, total), { total })}
        </Notice>
      )}
      {workspaceId === PERSONAL_CONTENT_WORKSPACE_ID && snapshot && !panel.embedded && (
        <OtherPersonalContent binding={snapshot.hosted} connection={connection} canWrite={canWrite} />
      )}
      {dialog}
      {backupSaved && (
        <Notice variant="good" className="mx-4 mt-3">
          {t("workspaceContent.backupSaved")}
        </Notice>
      )}
      {!content && (busy || !error) && (
        <div className="px-10">
          <Waiting>{t("workspaceContent.loading")}</Waiting>
        </div>
      )}
      {content &&
        (content.snapshot.initialized ? (
          <ContentBoard
            key={content.snapshot.contentWorkspaceId}
            {...content}
            {...panel}
            action={beginsBlank ? "rename" : panel.action}
          />
        ) : (
          <Unstarted {...content} mode={panel.mode} />
        ))}
    </div>
  );
}

/** The documents filed on records need no notebook. */
function Unstarted({ mode, ...content }: ContentProps & Pick<PanelProps, "mode">) {
  const { isDatabaseLost, isDatabaseDamaged } = content.snapshot;
  return mode === "files" && !isDatabaseLost && !isDatabaseDamaged ? (
    <FilesOfRecords {...content} />
  ) : (
    <FirstRun {...content} />
  );
}

function FilesOfRecords(content: ContentProps) {
  const { t } = useTranslation();
  const { snapshot, canWrite } = content;
  const { value: model, loading, error } = useZolModel(snapshot.workspaceId);
  if (!model)
    return loading && !error ? <Waiting>{t("workspaceContent.loading")}</Waiting> : <FirstRun {...content} />;
  return (
    <Page>
      <IntakeFilesPanel workspaceId={snapshot.workspaceId} readOnly={!canWrite} hosted={snapshot.hosted} />
    </Page>
  );
}
