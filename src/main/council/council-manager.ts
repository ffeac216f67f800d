import type { ConsensusMode, CouncilAgentId } from "@shared/council/council-config";
import {
  buildArbiterRevisionPrompt,
  buildConsensusPrompt,
  buildConsultantPrompt,
  buildDebatePrompt,
} from "@shared/council/council-prompts";
import { hasContributed } from "@shared/council/council-rules";
import type { ArbiterInput, ConsultantResult, CouncilProgress } from "@shared/council/types";
import { t } from "@shared/i18n/translate";
import { runConsultant } from "./consultant-run";

const MS_PER_SECOND = 1000;
const MIN_DEBATE_PARTICIPANTS = 2;
/** The engine merges the plans, whether or not it wrote one. */
const ARBITER = "oru";

/** What every run of one call has in common. */
export interface CouncilSetting {
  cwd: string;
  timeoutSeconds: number;
  /** Ends the tools, and the call with them. */
  signal: AbortSignal;
  onProgress(progress: CouncilProgress): void;
}

async function consult(
  id: CouncilAgentId,
  prompt: string,
  setting: CouncilSetting,
): Promise<ConsultantResult> {
  const { cwd, timeoutSeconds, signal, onProgress } = setting;
  const onChunk = (chunk: string) => onProgress({ id, chunk });
  const timeoutMs = timeoutSeconds * MS_PER_SECOND;
  const result = await runConsultant(id, prompt, { cwd, timeoutMs, signal, onChunk });
  signal.throwIfAborted();
  return result;
}

/** One result per member, in their order; a member's failure never fails the round. */
export async function runConsultants(
  {
    request,
    members,
    consensusMode,
  }: { request: string; members: CouncilAgentId[]; consensusMode: ConsensusMode },
  setting: CouncilSetting,
): Promise<ConsultantResult[]> {
  const firstRound = await Promise.all(
    members.map((id) => consult(id, buildConsultantPrompt(request), setting)),
  );
  const contributions = firstRound.filter(hasContributed);
  if (consensusMode === "arbiter" || contributions.length < MIN_DEBATE_PARTICIPANTS) return firstRound;

  return Promise.all(
    firstRound.map((result) => {
      if (!hasContributed(result)) return result;
      const others = contributions.filter(({ id }) => id !== result.id);
      return consult(result.id, buildDebatePrompt(request, others), setting);
    }),
  );
}

/** The merged or revised plan. */
export async function runArbiter(input: ArbiterInput, setting: CouncilSetting): Promise<string> {
  const prompt =
    input.kind === "merge"
      ? buildConsensusPrompt(input.request, input.results)
      : buildArbiterRevisionPrompt(input.request, input.plan, input.feedback);
  const { status, plan, error } = await consult(ARBITER, prompt, setting);
  if (status === "timed-out") throw new Error(t("errors.council.arbiterTimedOut"));
  if (plan === undefined) throw new Error(error || t("errors.council.arbiterFailed"));
  return plan;
}
