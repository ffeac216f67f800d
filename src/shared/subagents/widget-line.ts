import { isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { listOf, recordOf } from "@shared/util/loose";

/** The subagent extension publishes data as one widget line: a prefix, then a JSON record that names its kind. */
export function readWidgetRecord(
  lines: unknown,
  prefix: string,
  kind: string,
): Record<string, unknown> | undefined {
  const line = listOf(lines)
    .filter(isString)
    .find((candidate) => candidate.startsWith(prefix));
  const record = recordOf(line && parseJson(line.slice(prefix.length)));
  return record.kind === kind ? record : undefined;
}
