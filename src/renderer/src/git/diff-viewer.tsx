import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Spinner } from "@renderer/kit/spinner";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useAppStore } from "@renderer/store/app-store";
import { isGlobalWorkflowOpen } from "@renderer/store/interface/workflow-slice";
import type { Checkout } from "@renderer/store/workspaces/git-operation";
import { refreshLinkedRepos, usePanelRoot } from "@renderer/store/workspaces/panel-root";
import { formatIpcError } from "@renderer/util/ipc-error";
import type { GitFileStatusMap } from "@shared/files/types";
import { CircleAlert, FileDiff } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { GitConveyorActions } from "./conveyor/git-conveyor-actions";
import { GitNotice } from "./conveyor/git-notice";
import { ConflictsNotice } from "./diff/conflicts-notice";
import { discardDiffFiles } from "./diff/diff-file-actions";
import { DiffFileList } from "./diff/diff-file-list";
import { DiffHead, type DiffScope } from "./diff/diff-head";
import { type DiffFile, diffCommitSelection } from "./diff/diff-model";
import { filterSessionDiffFiles } from "./diff/session-diff";
import { conflictedPaths, emptyDiffReason } from "./diff/undrawn-changes";
import { useDiff } from "./diff/use-diff";

const showChat = () => useAppStore.getState().setCurrentView("chat");

/** The uncommitted changes, and their road to a pull request. With `onClose` it is the chat's side panel. */
export function DiffViewer({ onClose }: { onClose?(): void }) {
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id ?? "");
  const root = usePanelRoot();
  const checkout = useMemo(() => ({ workspaceId, root }), [workspaceId, root]);
  const [scope, setScope] = useState<DiffScope>({ staged: false, sessionOnly: false });
  const onScreen = useAppStore(
    (state) => state.currentView === (onClose ? "chat" : "diff") && !isGlobalWorkflowOpen(state),
  );
  const reviewRequested = useAppStore((state) => onScreen && state.diffShortcutRequest === "review");

  useEffect(() => {
    if (!reviewRequested) return;
    setScope({ staged: false, sessionOnly: true });
    useAppStore.setState({ diffShortcutRequest: null });
  }, [reviewRequested]);

  return (
    <CheckoutChanges
      key={`${workspaceId} ${root}`}
      checkout={checkout}
      scope={scope}
      onScreen={onScreen}
      onScopeChange={setScope}
      onClose={onClose}
    />
  );
}

function useSessionFilter(files: DiffFile[], gitPrefix: string, root: string | null, active: boolean) {
  const messages = useAppStore((state) => (active ? state.messages : null));
  const workspacePath = useAppStore((state) => state.activeWorkspace?.path);
  return useMemo(() => {
    if (!messages) return files;
    return workspacePath && root
      ? filterSessionDiffFiles(files, messages, workspacePath, gitPrefix, root)
      : [];
  }, [files, messages, workspacePath, gitPrefix, root]);
}

interface NoChangesProps extends DiffScope {
  gitFiles: GitFileStatusMap;
  gitPrefix: string;
}

function NoChanges({ staged, sessionOnly, gitFiles, gitPrefix }: NoChangesProps) {
  const { t } = useTranslation();
  if (sessionOnly)
    return (
      <EmptyState icon={FileDiff} title={t("diff.sessionFilter.noMatches")}>
        {t("diff.sessionFilter.description")}
      </EmptyState>
    );
  const reason = staged ? "diff.noStagedChanges" : emptyDiffReason(gitFiles, gitPrefix);
  const hasOthers = !staged && Object.keys(gitFiles).length > 0;
  return (
    <EmptyState icon={FileDiff} title={hasOthers ? undefined : t("diff.noChanges")}>
      {t(reason)}
    </EmptyState>
  );
}

interface CheckoutChangesProps {
  checkout: Checkout;
  scope: DiffScope;
  onScreen: boolean;
  onScopeChange(scope: DiffScope): void;
  onClose?(): void;
}

function CheckoutChanges({ checkout, scope, onScreen, onScopeChange, onClose }: CheckoutChangesProps) {
  const { t } = useTranslation();
  const { staged, sessionOnly } = scope;
  const besideChat = onClose !== undefined;
  const { files, gitPrefix, gitFiles, loading, loadError, reloadDiff, refreshDiff } = useDiff(
    staged,
    onScreen,
  );
  const listed = useSessionFilter(files, gitPrefix, checkout.root, sessionOnly);
  const visible = useMemo(() => (loading ? [] : listed), [loading, listed]);
  // Only the plain staged view commits the index; every other one commits the files on screen.
  // With nothing staged, a commit of the index takes all tracked changes, and that view shows none of them.
  const commitsIndex = staged && !sessionOnly && visible.length > 0;
  const selection = useMemo(
    () => (commitsIndex ? undefined : diffCommitSelection(visible)),
    [commitsIndex, visible],
  );
  const refusal = staged
    ? "diff.discard.workingOnly"
    : visible.some(({ canDiscard }) => !canDiscard) && "diff.discard.unsupported";
  const conflicts = useMemo(() => conflictedPaths(gitFiles), [gitFiles]);
  const isLinkedTask = useAppStore((state) => state.activeWorkspace?.kind === "repoSet");
  const [discarding, setDiscarding] = useState(false);
  const [discardError, setDiscardError] = useState<string | null>(null);
  const viewer = useRef<HTMLElement>(null);
  const bar = useRef<HTMLDivElement>(null);
  // A step that is done goes or is disabled, as does a rejected file; the next Tab then leads to the next step.
  useKeptFocus(viewer, () => bar.current, { whenDisabled: true });

  function afterOperation() {
    reloadDiff();
    // No file tells the repository bar of a push or a pull request. It reports a failing read itself.
    if (isLinkedTask) refreshLinkedRepos(checkout.workspaceId).catch(() => {});
  }

  async function discard(rejected: DiffFile[]) {
    if (staged || discarding) return;
    setDiscarding(true);
    setDiscardError(null);
    try {
      if (await discardDiffFiles(checkout, rejected, gitPrefix)) reloadDiff();
    } catch (error) {
      setDiscardError(formatIpcError(error));
    } finally {
      setDiscarding(false);
    }
  }

  return (
    <section ref={viewer} className="flex min-h-0 min-w-0 flex-1 flex-col" aria-label={t("diff.heading")}>
      <DiffHead
        besideChat={besideChat}
        fileCount={loading ? undefined : visible.length}
        scope={scope}
        onScopeChange={onScopeChange}
        onRefresh={reloadDiff}
        onClose={onClose ?? showChat}
      />
      <div ref={bar} tabIndex={-1} className="flex-none border-border border-b px-4 pb-3 outline-none">
        {checkout.workspaceId && (
          <GitConveyorActions
            checkout={checkout}
            selection={selection}
            shownFiles={visible}
            listedFiles={loading || loadError ? undefined : gitFiles}
            gitPrefix={gitPrefix}
            showsIndex={staged}
            besideChat={besideChat}
            shortcutActive={onScreen && !loading && !loadError}
            watchDisk={onScreen}
            onChanged={afterOperation}
            onOutdated={refreshDiff}
          >
            <Button
              size={besideChat ? "short" : undefined}
              aria-label={`${t("diff.discard.confirm")}: ${t("diff.discard.all")}`}
              data-tooltip={t(refusal || "diff.discard.all")}
              busy={discarding}
              disabled={visible.length === 0}
              // Within reach of the keyboard, which brings up the reason.
              aria-disabled={!!refusal}
              aria-description={refusal ? t(refusal) : undefined}
              onClick={() => refusal || discard(visible)}
            >
              {t("diff.discard.confirm")}
            </Button>
          </GitConveyorActions>
        )}
        {conflicts.length > 0 && <ConflictsNotice paths={conflicts} gitPrefix={gitPrefix} />}
        {discardError && (
          <GitNotice variant="bad" message={discardError} onDismiss={() => setDiscardError(null)} />
        )}
      </div>
      <div className="relative min-h-24 flex-1">
        <DiffFileList
          files={listed}
          concealed={visible.length === 0}
          gitPrefix={gitPrefix}
          staged={staged}
          discarding={discarding}
          onDiscard={(file) => discard([file])}
        />
        {visible.length === 0 && (
          <div className="scroll absolute inset-0 grid place-items-center">
            {loading && <Spinner label={t("common.loading")} />}
            {loadError && (
              <EmptyState
                icon={CircleAlert}
                title={t("diff.loadErrorTitle")}
                action={<Button onClick={() => reloadDiff()}>{t("common.retry")}</Button>}
              >
                {loadError}
              </EmptyState>
            )}
            {!loading && !loadError && <NoChanges {...scope} gitFiles={gitFiles} gitPrefix={gitPrefix} />}
          </div>
        )}
      </div>
    </section>
  );
}
