import { answering, refusal } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { isObject, isString } from "@shared/util/guards";
import type { FileIntakeService } from "./file-intake-service";
import { pickDocuments } from "./pick-documents";

interface Services {
  intake: FileIntakeService;
  records: ZolReadService;
  activeWorkspaceId(): string | null;
}

const answer = answering(refusal(ZolReadError), "storage");

/** File intake for the page, which hands over documents as bytes and never names a path. */
export function registerFileIntakeHandlers(
  { handle, shell }: IpcContext,
  { intake, records, activeWorkspaceId }: Services,
): void {
  /** It works only on the workspace in front of the user. */
  const ofActive = <Value>(id: unknown, work: (workspaceId: string) => Value | Promise<Value>) =>
    answer(() => {
      ensure(isString(id) && id === activeWorkspaceId(), "disconnected");
      return work(id);
    });

  async function start(workspaceId: string, input: unknown): Promise<IntakeBatch | null> {
    ensure(isObject(input));
    if (input.files !== undefined) return intake.start(workspaceId, input);
    const connection = await records.connectionIdentity(workspaceId);
    const files = await pickDocuments(shell, async () => {
      const now = await records.connectionIdentity(workspaceId);
      ensure(activeWorkspaceId() === workspaceId && now === connection, "disconnected");
    });
    return files && intake.start(workspaceId, { ...input, files });
  }

  handle("intake:start", (id, input) => ofActive(id, (workspaceId) => start(workspaceId, input)));
  handle("intake:pending", (id) => ofActive(id, intake.pending));
  handle("intake:read", (id, batchId) => ofActive(id, (workspaceId) => intake.read(workspaceId, batchId)));
  handle("intake:resume", (id, input) => ofActive(id, (workspaceId) => intake.resume(workspaceId, input)));
  handle("intake:pause", (id, batchId) => ofActive(id, (workspaceId) => intake.pause(workspaceId, batchId)));
  handle("intake:review", (id, input) => ofActive(id, (workspaceId) => intake.review(workspaceId, input)));
  handle("intake:save", (id, input) => ofActive(id, (workspaceId) => intake.save(workspaceId, input)));
  handle("intake:candidates", (id, search) =>
    ofActive(id, (workspaceId) => intake.candidates(workspaceId, search)),
  );
  handle("intake:preview", (id, input) => ofActive(id, (workspaceId) => intake.preview(workspaceId, input)));
  handle("intake:documents", (id, query) =>
    ofActive(id, (workspaceId) => records.documents(workspaceId, Object(query))),
  );
  handle("intake:document", (id, documentId) =>
    ofActive(id, (workspaceId) => {
      ensure(isString(documentId));
      return records.document(workspaceId, documentId);
    }),
  );
  handle("intake:reindex", (id, input) => ofActive(id, (workspaceId) => intake.reindex(workspaceId, input)));
  handle("intake:pageFiles", (id, query) =>
    ofActive(id, (workspaceId) => intake.pageFiles(workspaceId, query)),
  );
  handle("intake:privateSearch", (id, query) =>
    // The personal space is there beside every workspace, and never the active one.
    id === PERSONAL_CONTENT_WORKSPACE_ID
      ? answer(() => intake.privateSearch(id, query))
      : ofActive(id, (workspaceId) => intake.privateSearch(workspaceId, query)),
  );
}
