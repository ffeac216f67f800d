/*
 * Reads the live numbers, current tool and recent output from a loosely typed progress record, for
 * the code that builds rows.
 */
import { isString } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { knownFields } from "@shared/util/records";
import { amountOf, firstText } from "./reported-values";
import type { SubagentProgress } from "./subagent-task";

const RECENT_OUTPUT_LINES = 5;

function currentToolOf(progress: Record<string, unknown>): string | undefined {
  const lastTool = listOf(progress.recentTools).at(-1);
  const { name, tool } = recordOf(lastTool);
  // A current tool wins over the history. The last entry of `recentTools` may be a record with a
  // name or the name itself, hence `lastTool` at the end.
  return firstText(progress.currentTool, progress.tool, name, tool, lastTool);
}

function recentOutputOf(progress: Record<string, unknown>): string[] | undefined {
  const lines = listOf(progress.recentOutput).filter(isString);
  // Undefined rather than an empty array, so that the field counts as not reported.
  return lines.length > 0 ? lines.slice(-RECENT_OUTPUT_LINES) : undefined;
}

/** The live numbers a progress record carries; the others are left out. */
export function progressFields(progress: Record<string, unknown>): SubagentProgress {
  return knownFields({
    currentTool: currentToolOf(progress),
    toolCount: amountOf(progress.toolCount),
    tokens: amountOf(progress.tokens),
    durationMs: amountOf(progress.durationMs),
    recentOutput: recentOutputOf(progress),
  });
}
