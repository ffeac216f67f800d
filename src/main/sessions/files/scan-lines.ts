/*
 * Boils the lines of a session file down to one summary in a single pass. Each line is tried as a
 * rename, then, at index 0 alone, as a title, then as the header until one is found, and only what
 * is left goes to `noteEntry`. All steps write to the one `LineScan` that `scanLines` creates and
 * returns.
 */
import { parseJson } from "@shared/util/json";
import { type NameState, sessionInfoNameFromLine, titleNameFromLine } from "./session-name";
import {
  isContentRecord,
  isUserMessageRecord,
  type SessionHeader,
  sessionHeaderFromLine,
  userMessageText,
} from "./session-records";

export interface LineScan {
  header: SessionHeader | null;
  firstUserText: string | null;
  sawUserMessage: boolean;
  sawContent: boolean;
  sawBrokenLine: boolean;
  name: NameState;
  title: NameState;
}

function noteEntry(scan: LineScan, line: string): void {
  const record = parseJson(line);
  if (record === undefined) scan.sawBrokenLine = true;
  else scan.sawContent ||= isContentRecord(record);
  // Plain assignments will do, since `scanLines` stops calling once this is true. A first user
  // message without text leaves `firstUserText` null for good.
  scan.sawUserMessage = isUserMessageRecord(record);
  scan.firstUserText = userMessageText(record);
}

/** One pass that parses no more than it must: past the first user message only renames matter. */
export function scanLines(
  lines: readonly string[],
  { skipPartialFirstLine = false, wantName = true } = {},
): LineScan {
  const scan: LineScan = {
    header: null,
    firstUserText: null,
    sawUserMessage: false,
    sawContent: false,
    sawBrokenLine: false,
    name: undefined,
    title: undefined,
  };
  for (const [index, line] of lines.entries()) {
    if (!line || (index === 0 && skipPartialFirstLine)) continue;
    const name = wantName ? sessionInfoNameFromLine(line) : undefined;
    // A cleared name arrives as null and still replaces an earlier one, so the last rename wins.
    if (name !== undefined) {
      scan.name = name;
      continue;
    }
    if (index === 0) {
      scan.title = titleNameFromLine(line);
      if (scan.title !== undefined) continue;
    }
    if (!scan.header) {
      scan.header = sessionHeaderFromLine(line);
      if (scan.header) continue;
    }
    if (!scan.sawUserMessage) noteEntry(scan, line);
    if (!wantName && scan.header && scan.sawUserMessage) break;
  }
  return scan;
}
