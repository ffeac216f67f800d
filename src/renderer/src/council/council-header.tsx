/*
 * Renders the header of a council run as one button that folds and unfolds the box. It names the
 * phase, the project if the run belongs to another workspace than the active one, and the time
 * spent while consulting. Folded, it also sums up each result in a word and a mark, since the
 * texts are then hidden. The fold itself is held by the parent.
 */
import { cx } from "@renderer/kit/class-names";
import { useAppStore } from "@renderer/store/app-store";
import type { CouncilRun } from "@renderer/store/council/council-run";
import { councilAgentLabel } from "@shared/council/council-config";
import type { ConsultantResult } from "@shared/council/types";
import { labelAmongAlike } from "@shared/workspaces/alike";
import { ChevronDown, ChevronRight } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./council.module.css";

const SECOND_MS = 1000;

/**
 * Looked up by `run.phase`, so a phase added to `CouncilRun` needs its key here.
 */
const PHASE_KEYS = {
  detecting: "council.phase.detecting",
  consulting: "council.phase.consulting",
  merging: "council.phase.merging",
  "awaiting-approval": "council.phase.awaitingApproval",
  refused: "council.phase.refused",
} as const;

interface CouncilHeaderProps {
  run: CouncilRun;
  collapsed: boolean;
  onToggle(): void;
}

export function CouncilHeader({ run, collapsed, onToggle }: CouncilHeaderProps) {
  const { t } = useTranslation();
  const workspaces = useAppStore((state) => state.workspaces);
  // The selector yields a boolean, so switching between two other workspaces does not make this
  // line render the header again.
  const isElsewhere = useAppStore((state) => state.activeWorkspace?.id !== run.workspaceId);
  // False for the active workspace and undefined for one that is not in the list; both leave the
  // label out.
  const project = isElsewhere && workspaces.find(({ id }) => id === run.workspaceId);
  const Chevron = collapsed ? ChevronRight : ChevronDown;
  return (
    <button
      type="button"
      className={cx("row", styles.councilHeader)}
      aria-expanded={!collapsed}
      onClick={() => onToggle()}
    >
      <Chevron className="icon tiny" />
      <span className="cut font-medium" aria-live="polite">
        {t("council.header", { phase: t(PHASE_KEYS[run.phase]) })}
      </span>
      {project && <span className="cut quiet">{labelAmongAlike(project, workspaces)}</span>}
      {run.phase === "consulting" && <Elapsed since={run.startedAt} />}
      {collapsed && <span className="more cut ml-auto">{run.results.map(summarize).join(" · ")}</span>}
    </button>
  );
}

/**
 * Timed out and errored get the same cross; the members' texts tell them apart.
 */
function summarize({ id, status }: ConsultantResult): string {
  return `${councilAgentLabel(id)} ${status === "contributed" ? "✓" : "✕"}`;
}

/**
 * Mounted only while consulting, so its timer ends with that phase.
 */
function Elapsed({ since }: { since: number }) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    // Each tick reads the clock anew instead of adding a second, so late or skipped ticks do not
    // make the time drift.
    const timer = setInterval(() => setNow(Date.now()), SECOND_MS);
    return () => clearInterval(timer);
  }, []);

  // `now` can be up to a tick old and so lie before a newer `since`; without the lower bound the
  // time would be negative.
  const seconds = Math.max(0, Math.floor((now - since) / SECOND_MS));
  // 125 seconds give 2 and a remainder of 5, padded to `2:05`.
  const clock = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
  return <span className="quiet tabular-nums">({clock})</span>;
}
