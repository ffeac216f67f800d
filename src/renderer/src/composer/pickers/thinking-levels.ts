import type { EngineModel } from "@shared/engine/rpc";
import { isString } from "@shared/util/guards";
import { listOf } from "@shared/util/loose";

const OFF = "off";
const DEFAULT_LEVELS = [OFF, "minimal", "low", "medium", "high", "xhigh", "max"];

/** While the session reports none. */
export const ASSUMED_THINKING_LEVEL = "medium";

export function thinkingLevels(model: EngineModel | null | undefined): string[] {
  const efforts = listOf(model?.thinking?.efforts)
    .filter(isString)
    .filter((effort) => effort !== "" && effort !== OFF);
  return efforts.length > 0 ? [OFF, ...new Set(efforts)] : DEFAULT_LEVELS;
}

/** Never wraps round. From a level that isn't offered, either step leads to the first. */
export function stepThinkingLevel(levels: readonly string[], current: string, step: 1 | -1): string {
  const position = Math.min(Math.max(levels.indexOf(current) + step, 0), levels.length - 1);
  return levels[position] ?? current;
}
