import type { CopilotRead } from "@shared/assistant/copilot";
import {
  type ContentReference,
  validReference,
  validZolReference,
  zolContentReference,
} from "@shared/content/workspace-references";
import { recordOf, stringOf } from "@shared/util/loose";

const MAX_TITLE_LENGTH = 240;

/** How the user is told what an agent read. */
export function noticeOf(workspaceId: string, operation: string, result: object): CopilotRead {
  const { record, title, reference } = recordOf(result);
  const read = recordOf(record);
  const named = operation === "library" ? libraryItemName(result) : undefined;
  const target = referenceIn(read.reference ?? reference);
  return {
    workspaceId,
    operation,
    title: (named ?? stringOf(read.title) ?? stringOf(title) ?? "").slice(0, MAX_TITLE_LENGTH),
    at: Date.now(),
    ...(target && { reference: target }),
  };
}

function libraryItemName(result: object): string | undefined {
  const content = recordOf(recordOf(recordOf(result).knowledge).content);
  return stringOf(recordOf(content.profile).name);
}

function referenceIn(value: unknown): ContentReference | undefined {
  if (validZolReference(value)) return zolContentReference(value);
  return validReference(value) ? value : undefined;
}
