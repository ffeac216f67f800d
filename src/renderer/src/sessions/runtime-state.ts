import type { TextKey, Translate } from "@shared/i18n/translate";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";

type RuntimeFacts = Pick<SessionRuntimeInfo, "status" | "activity" | "asksBetweenTurns" | "hasQuestion">;

const CONDITIONS = {
  working: ({ status, activity }: RuntimeFacts) => activity === "working" || status === "starting",
  // After the answer to a question that no turn raised, no turn's end would ever change the activity.
  needsApproval: ({ activity, asksBetweenTurns, hasQuestion }: RuntimeFacts) =>
    activity === "needs-approval" && (!asksBetweenTurns || hasQuestion === true),
  completed: ({ activity }: RuntimeFacts) => activity === "completed",
  failed: ({ status, activity }: RuntimeFacts) => activity === "failed" || status === "error",
};

type Condition = keyof typeof CONDITIONS;

const CALM_WORDS = {
  needsApproval: "calm.needsYou",
  failed: "calm.needsAttention",
  working: "calm.working",
  completed: "calm.replyReady",
} satisfies Record<Condition, TextKey>;

/** Several conditions can hold at once, and each of the three readings below ranks them its own way. */
function firstThatHolds(runtime: RuntimeFacts, order: Condition[]): Condition | undefined {
  return order.find((condition) => CONDITIONS[condition](runtime));
}

export function indicatedState(runtime: RuntimeFacts): Condition | undefined {
  return firstThatHolds(runtime, ["working", "needsApproval", "completed", "failed"]);
}

/** The technical word: "needs approval", "idle" … */
export function runtimeState(runtime: RuntimeFacts, t: Translate): string {
  const state = firstThatHolds(runtime, ["needsApproval", "working", "failed", "completed"]);
  return t(`missionControl.runtimeState.${state ?? (runtime.status === "running" ? "idle" : "stopped")}`);
}

/** The plain word: "Needs your decision", "Ready" … */
export function calmRuntimeState(runtime: RuntimeFacts, t: Translate): string {
  const state = firstThatHolds(runtime, ["needsApproval", "failed", "working", "completed"]);
  return t(state ? CALM_WORDS[state] : "calm.ready");
}

export function needsAttention(runtime: RuntimeFacts): boolean {
  return CONDITIONS.needsApproval(runtime) || CONDITIONS.failed(runtime);
}
