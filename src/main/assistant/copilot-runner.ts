/*
 * Turns one prompt into one reply by starting an engine, checking it and stopping it again. The
 * turn's options bring the grants, and these decide which tool names the engine may use. Abort,
 * timeout and policy breaches all run through one function that revokes the grants, records the
 * reason and stops the engine; the awaiting code then picks that reason up. Errors of the run
 * leave as a CopilotFailure with a code, unless the caller aborted.
 */
import { mkdir } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Capability } from "@main/agent-access/grant-server";
import { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { appLog } from "@main/log/app-log";
import type { CopilotArtifact, CopilotRead, CopilotSurface } from "@shared/assistant/copilot";
import { DRAFT_ENV, WORKSPACE_DRAFT_TOOLS } from "@shared/assistant/workspace-drafts";
import { ASSISTANT_POLICY_ENV, READ_ENV, WORKSPACE_READ_TOOLS } from "@shared/assistant/workspace-reads";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { OruStartOptions } from "@shared/engine/start-options";
import { CopilotFailure } from "./copilot-failure";
import type { CopilotReply } from "./copilot-service";
import { awaitAnswer } from "./engine-answer";
import { proveEngine } from "./engine-proof";
import { copilotModelError } from "./model-errors";
import { sefaSystemPrompt } from "./sefa-system-prompt";

/** From the start of the engine to the end of its reply. */
const TURN_TIMEOUT_MS = 120_000;
const CONFIG_FILE = "sefa-config.yml";

interface CopilotTurnOptions {
  /** Absent when the turn may read nothing. */
  readAccess?: Capability;
  draftAccess?: Capability;
  engine: AgentEngineKind;
  cwd: string;
  provider?: string;
  model?: string;
}

export type TurnOptionsProvider = (
  surface: CopilotSurface | null,
  onRead: (read: CopilotRead) => void,
  onArtifact: (artifact: CopilotArtifact) => void,
  hasReadPersonal: () => boolean,
) => Promise<CopilotTurnOptions>;

const aborted = () => new Error("aborted");

/**
 * Each reply is one run of an engine that can do nothing but use the granted workspace tools. It proves that before it
 * is sent anything, is watched all along, and ends with its grants whatever happens.
 */
export function createCopilotReply(
  options: TurnOptionsProvider,
  extensionPath: string,
  createRuntime = () => new OruRpcManager(),
): CopilotReply {
  return async (prompt, signal, { surface, onRead, onArtifact, hasReadPersonal }) => {
    // An abort listener isn't called for a signal that was aborted earlier, so the signal is
    // checked here and again after the options. From that second check to addEventListener nothing
    // is awaited, so no abort slips between.
    if (signal.aborted) throw aborted();
    const turn = await options(surface, onRead, onArtifact, hasReadPersonal);
    const { readAccess, draftAccess, engine, cwd } = turn;
    const revoke = () => {
      readAccess?.revoke();
      draftAccess?.revoke();
    };
    if (signal.aborted || engine !== "quon") {
      // The grants already exist, and the finally block that would end them isn't reached from
      // here.
      revoke();
      throw signal.aborted ? aborted() : new CopilotFailure("unavailable");
    }

    // Without a grant its tools aren't allowed either; with neither grant the set is empty and any
    // tool start ends the turn.
    const allowed = new Set([
      ...(readAccess ? WORKSPACE_READ_TOOLS : []),
      ...(draftAccess ? Object.keys(WORKSPACE_DRAFT_TOOLS) : []),
    ]);
    const runtime = createRuntime();
    const ended = new AbortController();
    /** Only the first reason counts: whatever fails later does so because the engine was stopped. */
    const end = (reason: Error) => {
      revoke();
      ended.abort(reason);
      runtime.stop();
    };
    runtime.on("event", (event) => {
      const isForbidden = event.type === "tool_execution_start" && !allowed.has(event.toolName);
      if (isForbidden || event.type === "extension_error") end(new CopilotFailure("policy"));
    });
    const abort = () => end(aborted());
    signal.addEventListener("abort", abort);
    const timer = setTimeout(() => end(new CopilotFailure("timeout")), TURN_TIMEOUT_MS);

    try {
      await mkdir(cwd, { recursive: true, mode: 0o700 });
      // The end may have come during the wait. Each awaited step is followed by this check, so an
      // engine that was ended gets no prompt and its answer isn't used.
      ended.signal.throwIfAborted();
      const { status } = await runtime.start(startOptions(turn, extensionPath));
      ended.signal.throwIfAborted();
      if (status !== "running") throw new CopilotFailure("runtime");
      await proveEngine(runtime, allowed);
      ended.signal.throwIfAborted();
      const answer = await awaitAnswer(runtime, prompt, ended.signal);
      ended.signal.throwIfAborted();
      return answer;
    } catch (error) {
      // The recorded reason wins over the error it caused: after 120 seconds end stops the engine,
      // awaitAnswer may fail with something else, and the caller still hears "timeout".
      throw failureOf(ended.signal.aborted ? ended.signal.reason : error, signal);
    } finally {
      // Before the wait for the engine, so that the grants don't last as long as its stopping
      // does.
      revoke();
      clearTimeout(timer);
      signal.removeEventListener("abort", abort);
      await runtime.stopAndWait();
      runtime.removeAllListeners();
    }
  };
}

function startOptions(
  { readAccess, draftAccess, cwd, provider, model }: CopilotTurnOptions,
  extensionPath: string,
): OruStartOptions {
  // Built once, because the same text goes into both the arguments and the policy variable.
  const systemPrompt = sefaSystemPrompt(readAccess !== undefined);
  return {
    engine: "quon",
    cwd,
    provider,
    model,
    noSession: true,
    args: [
      ...["--no-tools", "--no-extensions", "--no-skills", "--no-rules", "--no-lsp", "--no-pty", "--no-title"],
      ...["--thinking", "low"],
      ...["-e", extensionPath],
      ...["--system-prompt", systemPrompt],
      ...["--config", join(dirname(extensionPath), CONFIG_FILE)],
    ],
    env: {
      [ASSISTANT_POLICY_ENV]: systemPrompt,
      [DRAFT_ENV.url]: draftAccess?.url ?? "",
      [DRAFT_ENV.capability]: draftAccess?.capability ?? "",
      [READ_ENV.url]: readAccess?.url ?? "",
      [READ_ENV.capability]: readAccess?.capability ?? "",
    },
  };
}

/** What the caller hears. The log gets the code alone, since the text may be a provider's. */
function failureOf(error: unknown, signal: AbortSignal): unknown {
  const code = error instanceof CopilotFailure ? error.code : copilotModelError(error);
  if (code !== "timeout") appLog.warn("copilot", "Reply failed", code);
  // After an abort the error passes as it is, since CopilotService then looks at the signal and
  // not at the error. Otherwise a foreign error is replaced by its code, so its text doesn't reach
  // the caller.
  return error instanceof CopilotFailure || signal.aborted ? error : new CopilotFailure(code);
}
