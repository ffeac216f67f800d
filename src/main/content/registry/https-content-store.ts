import { WorkspaceContentError } from "@main/content/content-error";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import type { ContentSnapshot } from "@shared/content/types";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import { isObject } from "@shared/util/guards";

type Connections = Pick<HostedConnectionService, "generation" | "contentRequest">;

type Operations = Omit<WorkspaceContentStore, "workspaceId" | "root" | "hosted" | "openPath">;

const PASSED_CODES = ["resume-required", "sign-in-again", "access-removed"] as const;

/**
 * The pages and files of a hosted workspace, which the service keeps. It works only for the very connection that it was
 * made for, so that whoever still holds it after a sign-out or a change of account can't write anywhere else.
 */
export function createHttpsContentStore(
  workspaceId: string,
  /** The connection and its generation when the store was asked for. */
  { id: connectionId, generation }: { id: string; generation: number },
  hosted: HostedBinding,
  connections: Connections,
): WorkspaceContentStore {
  const root = `morlex-content:${encodeURIComponent(hostedIdentity(hosted))}`;
  const path = `/api/v1/oru/content/${hosted.visibility}/rpc/`;

  async function call(
    method: keyof Operations,
    args: unknown[],
    write: boolean,
    isResumed?: boolean,
  ): Promise<unknown> {
    // The generation moves with the identity too.
    if (connections.generation(connectionId) !== generation)
      throw new WorkspaceContentError("access-removed");
    const body = {
      requestId: crypto.randomUUID(),
      method,
      args: withoutAbsentEnd(args).map(encodeBytes),
      authorityId: hosted.contentAuthorityId,
    };
    const reply = await connections
      .contentRequest(connectionId, path + method, body, write, isResumed)
      .catch(refuse);
    return answerOf(reply);
  }

  function ownSnapshot(value: unknown): ContentSnapshot {
    const isOfThisStore =
      isObject(value) &&
      value.contentWorkspaceId === hosted.contentAuthorityId &&
      Array.isArray(value.pages) &&
      Array.isArray(value.items);
    if (!isOfThisStore) throw new WorkspaceContentError("invalid");
    return { ...(value as unknown as ContentSnapshot), root, workspaceId, hosted };
  }

  /** The answer is the service's own, with all that a local store doesn't know. */
  const forward =
    <Method extends keyof Operations>(method: Method, write: boolean, isResumed?: boolean) =>
    (...args: Parameters<Operations[Method]>) =>
      call(method, args, write, isResumed) as Promise<Awaited<ReturnType<Operations[Method]>>>;
  const read = <Method extends keyof Operations>(method: Method) => forward(method, false);
  /** Stored before it is sent, until the service has answered. */
  const write = <Method extends keyof Operations>(method: Method) => forward(method, true);
  /** Its id names one wish of the user's, which they take up again as a whole. */
  const writeById = <Method extends keyof Operations>(method: Method) => forward(method, true, true);

  return {
    workspaceId,
    root,
    hosted,

    snapshot: async () => ownSnapshot(await call("snapshot", [], false)),
    command: async (...args) => ownSnapshot(await call("command", args, true)),
    read: read("read"),
    history: read("history"),
    referencesTo: read("referencesTo"),
    pinRecord: write("pinRecord"),
    provisionRecordPages: (model, record, isPartOfCreation) =>
      forward("provisionRecordPages", true, isPartOfCreation)(model, record),
    adoptPristineProfileBlueprint: write("adoptPristineProfileBlueprint"),

    prepareChanges: read("prepareChanges"),
    applyChanges: writeById("applyChanges"),
    appliedChanges: read("appliedChanges"),

    ingest: write("ingest"),
    fileIntake: writeById("fileIntake"),
    original: read("original"),
    openPath: () => Promise.reject(new WorkspaceContentError("path")),

    backup: read("backup"),
    restore: write("restore"),

    searchFiles: read("searchFiles"),
    fileText: read("fileText"),
    reindexFile: write("reindexFile"),
    migrationImport: write("migrationImport"),
  };
}

/** JSON would make null of an absent argument, which means something else. */
const withoutAbsentEnd = (args: unknown[]): unknown[] =>
  args.slice(0, args.findLastIndex((argument) => argument !== undefined) + 1);

function encodeBytes(value: unknown): unknown {
  if (value instanceof Uint8Array) {
    return { $bytes: Buffer.from(value.buffer, value.byteOffset, value.byteLength).toString("base64") };
  }
  if (Array.isArray(value)) return value.map(encodeBytes);
  if (!isObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, encodeBytes(member)]));
}

function refuse(error: unknown): never {
  if (!(error instanceof HostedError)) throw error;
  // After a sign-out no other try would help.
  if (error.code === "disconnected") throw new WorkspaceContentError("sign-in-again");
  throw new WorkspaceContentError(PASSED_CODES.find((code) => code === error.code) ?? "offline");
}

function answerOf(reply: unknown): unknown {
  if (!isObject(reply)) throw new WorkspaceContentError("storage");
  if (reply.conflict === true) throw new WorkspaceContentError("conflict");
  if (reply.ok === true) return reply.value;
  // The service runs the same kind of store, with the same codes.
  const code = typeof reply.error === "string" && reply.error ? reply.error : "storage";
  throw new WorkspaceContentError(code as WorkspaceContentError["code"]);
}
