import { ChangeError } from "@main/changes/change-error";
import { messageCode } from "@main/ipc/answer";
import { appLog } from "@main/log/app-log";
import type { DraftArtifact } from "@shared/assistant/workspace-drafts";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { DRAFT_OPERATIONS, type DraftOperation, type DraftServices } from "./draft-operations";
import { type Capability, createGrantServer, type GrantReply, INVALID } from "./grant-server";
import type { ReadListener } from "./reads/read-binding";
import {
  type BindingServices,
  bindWorkspace,
  isStillBound,
  type WorkspaceBinding,
} from "./workspace-binding";

const MAX_REQUEST_LENGTH = 500_000;
const REQUEST_TIMEOUT_MS = 30_000;

/** Hears of everything that an agent saved. */
type ArtifactListener = (artifact: DraftArtifact) => void;

interface DraftGrant {
  binding: WorkspaceBinding;
  onSaved?: ArtifactListener;
  hasReadPersonal(): boolean;
  onRead?: ReadListener;
}

const PERSONAL_REFUSAL: GrantReply = {
  status: 400,
  body: {
    error: "personal-content",
    hint: "This conversation has read something personal of the user's, or it began with an earlier version of the application, which didn't note whether it had. This draft would be sent to the service before the user could see it, so it was refused, and trying again will not help. Tell the user that this is the reason. They can make the change themselves, or clear this conversation and ask again.",
  },
};

const UNBEGUN_HINT =
  "Nobody has begun the pages of this workspace yet, and drafts are kept with them. Tell the user to open Pages, to choose how to start, and then to ask again.";

const OPERATIONS = new Map<unknown, DraftOperation>(Object.entries(DRAFT_OPERATIONS));

const refusal = (error: string, hint?: string): GrantReply => ({ status: 400, body: { error, hint } });

/** Lets running agents leave work for the user's review, each in one workspace and only while that stays the same. */
export class WorkspaceDraftBridge {
  private readonly server = createGrantServer<DraftGrant>({
    path: "/draft",
    maxRequestLength: MAX_REQUEST_LENGTH,
    tooLong: refusal("limit"),
    requestTimeout: REQUEST_TIMEOUT_MS,
    answer: (grant, request, isGranted) =>
      this.save(grant, request, isGranted).catch((error) => refusalOf(error, request.operation)),
  });

  constructor(private readonly services: DraftServices & BindingServices) {}

  /**
   * `hasReadPersonal` tells, at each draft, whether the agent knows something that is the user's alone; `onRead` hears when
   * it learns such a thing from an earlier draft.
   */
  async grant(
    workspaceId: string,
    onSaved?: ArtifactListener,
    hasReadPersonal = () => false,
    onRead?: ReadListener,
  ): Promise<Capability> {
    const binding = await bindWorkspace(this.services, workspaceId);
    const capability = await this.server.grant({ binding, onSaved, hasReadPersonal, onRead });
    if (await this.isValid(binding)) return capability;
    capability.revoke();
    throw new ChangeError("scope-changed");
  }

  close(): void {
    this.server.close();
  }

  /** A workspace that was signed out or removed has no store any more. */
  private isValid(binding: WorkspaceBinding): Promise<boolean> {
    return isStillBound(this.services, binding).catch(() => false);
  }

  private async save(
    { binding, onSaved, hasReadPersonal, onRead }: DraftGrant,
    { operation, input, ...others }: Record<string, unknown>,
    isGranted: () => boolean,
  ): Promise<GrantReply> {
    // A request may arrive slowly, and outlast the turn that it was granted for.
    if (Object.keys(others).length > 0 || !(await this.isValid(binding)) || !isGranted()) return INVALID;
    const known = OPERATIONS.get(operation);
    if (!known) return { status: 405, body: { error: "unsupported" } };
    if (!known.accepts(input)) return refusal("invalid", known.hint);

    const isPrivate = hasReadPersonal();
    if (isPrivate && known.isSent) return PERSONAL_REFUSAL;

    const { workspaceId } = binding;
    const { value, artifact, tellsPersonal } = await known.run(this.services, workspaceId, input, isPrivate);
    // What was saved stays saved, but its answer is for the workspace as it was.
    if (!(await this.isValid(binding)) || !isGranted()) return refusal("scope-changed");
    if (artifact) onSaved?.(artifact);
    // A proposal tells what its pages say now.
    if (tellsPersonal || workspaceId === PERSONAL_CONTENT_WORKSPACE_ID)
      onRead?.({ workspaceId, operation: String(operation), title: "", at: Date.now(), personal: true });
    return { status: 200, body: value };
  }
}

/** The services below word their refusals as codes. */
function refusalOf(error: unknown, operation: unknown): GrantReply {
  const code = messageCode(error);
  if (code === undefined) appLog.warn("agent-access", "A draft request failed", error);
  if (code === "uninitialized") return refusal(code, UNBEGUN_HINT);
  return code === undefined ? INVALID : refusal(code, OPERATIONS.get(operation)?.refusals?.[code]);
}
