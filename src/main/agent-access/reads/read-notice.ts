import type { CopilotRead } from "@shared/assistant/copilot";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import {
  type ContentReference,
  validReference,
  validZolReference,
  zolContentReference,
} from "@shared/content/workspace-references";
import { recordOf, stringOf } from "@shared/util/loose";

const MAX_TITLE_LENGTH = 240;

/** How the user is told what an agent read. */
export function noticeOf(
  workspaceId: string,
  operation: string,
  args: Record<string, unknown>,
  result: object,
): CopilotRead {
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
    ...(isPersonal(workspaceId, args, result) && { personal: true }),
  };
}

/** Whether it is the user's alone, also beside a workspace that others share. */
function isPersonal(workspaceId: string, { visibility }: Record<string, unknown>, result: object): boolean {
  const { privateFiles } = recordOf(result);
  return (
    workspaceId === PERSONAL_CONTENT_WORKSPACE_ID ||
    visibility === "personal" ||
    (Array.isArray(privateFiles) && privateFiles.length > 0)
  );
}

function libraryItemName(result: object): string | undefined {
  const content = recordOf(recordOf(recordOf(result).knowledge).content);
  return stringOf(recordOf(content.profile).name);
}

function referenceIn(value: unknown): ContentReference | undefined {
  if (validZolReference(value)) return zolContentReference(value);
  return validReference(value) ? value : undefined;
}
