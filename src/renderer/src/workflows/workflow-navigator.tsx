import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { SideHead } from "@renderer/kit/side-head";
import { Spinner } from "@renderer/kit/spinner";
import { ToolHead, ToolPage } from "@renderer/kit/tool-page";
import { useEscape } from "@renderer/kit/use-escape";
import { FileLinksContext } from "@renderer/markdown/markdown-elements";
import { useAppStore } from "@renderer/store/app-store";
import { t } from "@shared/i18n/translate";
import { filterRunsBySession, filterRunsByWorkspace, runKey } from "@shared/workflows/run-scope";
import { isActiveRun } from "@shared/workflows/workflow-control";
import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { Maximize2, Minimize2, RefreshCw, Workflow, X } from "lucide-react";
import { type RefObject, useEffect, useEffectEvent, useMemo, useRef } from "react";
import { useTranslation } from "react-i18next";
import { create } from "zustand";
import { AgentTranscript } from "./agent-transcript";
import { RunDetail } from "./run-detail";
import { RunList } from "./run-list";
import { useNavigatorFocus } from "./use-navigator-focus";
import { useOpenRun } from "./use-open-run";
import { type RunScope, useRunScope } from "./use-run-scope";
import styles from "./workflows.module.css";

interface NavigatorProps {
  /** As the whole main pane; otherwise it floats over the view. */
  embedded?: boolean;
  onClose(): void;
}

/** Outlives a close through the status bar's toggle. */
const useMaximized = create(() => false);

type OpenRun = ReturnType<typeof useOpenRun>;

/** The runs of the workflow extension. Another scope starts on its list. */
export function WorkflowNavigator(props: NavigatorProps) {
  const scope = useRunScope();
  return <ScopedPanel key={`${scope.sessionId} ${scope.workspace?.id}`} scope={scope} {...props} />;
}

function ScopedPanel({ scope, embedded, onClose }: NavigatorProps & { scope: RunScope }) {
  useTranslation();
  const { sessionId, workspace } = scope;
  const allRuns = useAppStore((state) => state.workflowRuns);
  const runs = useMemo(
    () => filterRunsByWorkspace(filterRunsBySession(allRuns, sessionId), workspace?.id ?? null),
    [allRuns, sessionId, workspace],
  );
  const open = useOpenRun();
  const { detail, agent } = open;
  const inActiveWorkspace = useAppStore((state) => state.activeWorkspace?.id === detail?.workspaceId);
  const panel = useRef<HTMLElement>(null);
  useNavigatorFocus(
    panel,
    [detail && runKey(detail), agent?.id.toString()].filter((place) => place !== undefined),
  );

  const maximized = useMaximized();
  useEffect(() => {
    if (embedded) useMaximized.setState(false);
  }, [embedded]);
  function close() {
    useMaximized.setState(false);
    onClose();
  }
  usePointerDownOutside(panel, close);
  useEscape(close, !embedded);

  const [title, subtitle] = headings(open, runs, scope);
  const size = embedded ? undefined : "short";
  const buttons = (
    <div className="end flex gap-1">
      {!detail && (
        <IconButton
          icon={RefreshCw}
          size={size}
          label={t("workflows.panel.refreshAriaLabel")}
          onClick={() => useAppStore.getState().refreshWorkflowRuns()}
        />
      )}
      {!embedded && (
        <IconButton
          icon={maximized ? Minimize2 : Maximize2}
          size={size}
          label={t(maximized ? "workflows.panel.restoreAriaLabel" : "workflows.panel.maximizeAriaLabel")}
          aria-pressed={maximized}
          onClick={() => useMaximized.setState(!maximized)}
        />
      )}
      <IconButton
        icon={X}
        size={size}
        className={embedded ? "-mr-2" : undefined}
        label={t("workflows.panel.closeAriaLabel")}
        onClick={close}
      />
    </div>
  );
  const body = (
    <FileLinksContext value={inActiveWorkspace}>
      <Screen open={open} runs={runs} scope={scope} />
    </FileLinksContext>
  );
  const region = { ref: panel, tabIndex: -1, "aria-label": t("common.workflowRuns") };

  return embedded ? (
    <section {...region} className={styles.embedded}>
      <ToolPage className="pt-8">
        <ToolHead icon={Workflow} title={title}>
          <span className="small quiet cut">{subtitle}</span>
          {buttons}
        </ToolHead>
        {body}
      </ToolPage>
    </section>
  ) : (
    <section {...region} className={`popover ${styles.docked}`} data-maximized={maximized}>
      <SideHead title={title} note={subtitle}>
        {buttons}
      </SideHead>
      <div className="scroll">
        <div className="mx-auto max-w-3xl py-3">{body}</div>
      </div>
    </section>
  );
}

function headings({ detail, agent }: OpenRun, runs: WorkflowRunSummary[], scope: RunScope): [string, string] {
  if (agent) return [t("workflows.panel.stepTranscriptTitle"), agent.label];
  if (detail)
    return [t("workflows.panel.workflowDetailTitle"), `${detail.workflowName} · ${detail.workspaceName}`];
  return [t("common.workflowRuns"), listSubtitle(runs, scope)];
}

function listSubtitle(runs: WorkflowRunSummary[], { sessionId, workspace }: RunScope): string {
  const active = runs.filter(({ status }) => isActiveRun(status)).length;
  if (active > 0) return t("workflows.panel.activeCount", { count: active });
  if (runs.length > 0) return t("workflows.panel.recordedCount", { count: runs.length });
  if (sessionId) return t("workflows.panel.noRunsForSession");
  return t(workspace ? "workflows.panel.noRunsForProject" : "workflows.panel.noRunsYet");
}

function Screen({ open, runs, scope }: { open: OpenRun; runs: WorkflowRunSummary[]; scope: RunScope }) {
  const { detail, agent, loading, failure, selectAgent } = open;
  if (agent) return <AgentTranscript agent={agent} onBack={() => selectAgent(undefined)} />;
  if (detail) {
    return (
      <RunDetail
        run={detail}
        onBack={open.showList}
        onRefresh={open.refreshDetail}
        onSelectAgent={({ id }) => selectAgent(id)}
      />
    );
  }
  if (loading) {
    return (
      <EmptyState>
        <span className="lineup" role="status">
          <Spinner />
          {t("workflows.panel.loading")}
        </span>
      </EmptyState>
    );
  }
  return (
    <>
      {failure && (
        <Notice slim variant="bad" className="mb-2">
          {failure}
        </Notice>
      )}
      <RunList runs={runs} scope={scope} onOpen={open.loadRun} />
    </>
  );
}

/** A toggle's own click decides; and a context menu lies outside the panel that it belongs to. */
function usePointerDownOutside(panel: RefObject<HTMLElement | null>, onOutside: () => void): void {
  const onPointerDown = useEffectEvent(({ target }: PointerEvent) => {
    if (!(target instanceof Element) || panel.current?.contains(target)) return;
    if (!target.closest("[data-workflow-toggle], [role=menu]")) onOutside();
  });
  useEffect(() => {
    document.addEventListener("pointerdown", onPointerDown, true);
    return () => document.removeEventListener("pointerdown", onPointerDown, true);
  }, []);
}
