import { WorkspaceContentError } from "@main/content/content-error";
import { appLog } from "@main/log/app-log";
import { ensure, ZolReadError } from "@main/records/zol-read-error";
import { createGrantServer, type GrantReply, INVALID } from "./grant-server";
import { content, pages, search } from "./reads/content-reads";
import { documents } from "./reads/document-reads";
import { conversationContext, schema, skill } from "./reads/guidance";
import {
  bindReads,
  ensureBound,
  type ReadBinding,
  type ReadListener,
  type ReadOperation,
  type ReadServices,
} from "./reads/read-binding";
import { noticeOf } from "./reads/read-notice";
import { destination, file, library, query, record, view } from "./reads/record-reads";
import { MAX_REPLY_LENGTH } from "./reads/text-window";

const MAX_REQUEST_LENGTH = 20_000;
const REQUEST_TIMEOUT_MS = 20_000;

const OPERATIONS = new Map<unknown, ReadOperation>(
  Object.entries({
    "conversation-context": conversationContext,
    skill,
    schema,
    search,
    library,
    destination,
    record,
    view,
    pages,
    file,
    query,
    documents,
    content,
  }),
);
/** These tell nothing of the user's content. */
const UNNOTICED = ["conversation-context", "skill"];

/** What lets one agent read one workspace. */
export type ReadGrant = Awaited<ReturnType<WorkspaceReadBridge["grant"]>>;

/** Gives running agents read access, each to one workspace and only while that stays the same. */
export class WorkspaceReadBridge {
  private readonly server = createGrantServer<ReadBinding>({
    path: "/read",
    maxRequestLength: MAX_REQUEST_LENGTH,
    tooLong: { ...INVALID, status: 413 },
    requestTimeout: REQUEST_TIMEOUT_MS,
    answer: (binding, request, isGranted) => this.read(binding, request, isGranted).catch(refusalOf),
  });

  constructor(private readonly services: ReadServices) {}

  /** `onRead` hears of every successful read. */
  async grant(workspaceId: string, onRead?: ReadListener) {
    const binding = await bindReads(this.services, workspaceId, onRead);
    const capability = await this.server.grant(binding);
    try {
      await ensureBound(this.services, binding);
    } catch (error) {
      capability.revoke();
      throw error;
    }
    return { ...capability, preparePrompt: binding.hints.prepare };
  }

  close(): void {
    this.server.close();
  }

  private async read(
    binding: ReadBinding,
    { operation, ...args }: Record<string, unknown>,
    isGranted: () => boolean,
  ): Promise<GrantReply> {
    const { workspaceId, onRead } = binding;
    await ensureBound(this.services, binding);
    const run = OPERATIONS.get(operation);
    ensure(run !== undefined, "unsupported");
    const result = await run(this.services, binding, args);
    // The work may have taken long, and its answer is for the workspace as it was.
    await ensureBound(this.services, binding);
    ensure(isGranted(), "disconnected");
    const name = String(operation);
    if (!UNNOTICED.includes(name)) onRead?.(noticeOf(workspaceId, name, args, result));
    return { status: 200, body: cut(workspaceId, result) };
  }
}

function cut(workspaceId: string, result: object): object {
  const text = JSON.stringify(result);
  if (text.length <= MAX_REPLY_LENGTH) return result;
  return {
    source: { authority: "desktop-workspace-read", workspaceId },
    checkedAt: Date.now(),
    truncated: true,
    excerpt: text.slice(0, MAX_REPLY_LENGTH),
  };
}

function refusalOf(error: unknown): GrantReply {
  if (error instanceof ZolReadError) {
    return { status: error.code === "unsupported" ? 405 : 400, body: { error: error.code } };
  }
  if (!(error instanceof WorkspaceContentError)) appLog.warn("agent-access", "A read failed", error);
  return INVALID;
}
