import { randomUUID } from "node:crypto";
import { sha256 } from "@main/util/digest";
import { hostedServiceOrigin } from "@main/util/outside-addresses";
import { registerHostedWorkspace } from "@main/workspaces/hosted-workspaces";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedCatalogEntry, HostedConnection } from "@shared/hosted/hosted-workspace";
import type { OnboardingAuthorization, OnboardingOptions, OnboardingResult } from "@shared/hosted/sign-in";
import { isHostedWorkspace } from "@shared/workspaces/workspace";
import { hasRecords } from "./connection/descriptor";
import type { HostedConnectionService } from "./hosted-connection-service";
import { HostedError } from "./hosted-error";
import { invitationAddress, invitationToken } from "./invitation-url";

const DIGEST_LENGTH_IN_ID = 32;
/** Where the browser goes on after somebody has joined or signed up. */
const RETURN_TO_APPROVAL = "returnTo=%2Fdsh%2Fauthorize";

interface OnboardingAttempt {
  /** Its sign-in runs under this id until the workspace is known. */
  id: string;
  isBusy: boolean;
  connection?: HostedConnection;
  result?: OnboardingResult;
}

/** The user's way into a hosted workspace: one attempt at a time, which ends with an entry in the workspace list. */
export class HostedOnboardingService {
  private attempt: OnboardingAttempt | null = null;

  constructor(
    private readonly hosted: HostedConnectionService,
    private readonly workspaces: WorkspaceManager,
    private readonly origin = hostedServiceOrigin(),
    /** Such a workspace is a folder again, and no longer the hosted one that it was connected to. */
    private readonly showsOwnContent = async (_workspaceId: string) => false,
  ) {}

  async begin({ intent, invitationUrl: link }: OnboardingOptions = {}): Promise<OnboardingAuthorization> {
    const token = link === undefined ? undefined : invitationToken(link, this.origin);
    if (token === null) throw new HostedError("invalid");
    if (this.attempt) this.cancel(this.attempt.id);
    const attempt: OnboardingAttempt = { id: `connect-${randomUUID()}`, isBusy: false };
    this.attempt = attempt;

    const authorization = await this.hosted.start(attempt.id, this.origin, {
      intent,
      invitationToken: token,
    });
    if (this.attempt !== attempt) throw new HostedError("disconnected");
    const detour = authorization.browserUrl ? undefined : this.detour(intent, token);
    return { ...authorization, ...(detour && { verificationUri: detour }), attemptId: attempt.id };
  }

  /** Without the page on this machine, whoever joins or signs up has to do that before approving. */
  private detour(intent: OnboardingOptions["intent"], token: string | undefined): string | undefined {
    if (token) return `${invitationAddress(token, this.origin)}&${RETURN_TO_APPROVAL}`;
    return intent === "create" ? `${this.origin}/signup?${RETURN_TO_APPROVAL}` : undefined;
  }

  cancel(attemptId: string): void {
    if (this.attempt?.id !== attemptId) return;
    this.attempt = null;
    this.hosted.cancelAuthorization(attemptId);
  }

  /** Null while the attempt has not ended. */
  async finish(attemptId: string): Promise<OnboardingResult | null> {
    const { attempt } = this;
    if (attempt?.id !== attemptId) throw new HostedError("authorization-expired");
    if (attempt.result) return attempt.result;
    if (attempt.isBusy) return null;
    attempt.isBusy = true;
    try {
      return await this.connect(attempt);
    } finally {
      attempt.isBusy = false;
    }
  }

  private async connect(attempt: OnboardingAttempt): Promise<OnboardingResult | null> {
    const isCurrent = () => this.attempt === attempt;
    const connection =
      attempt.connection ??
      (await this.hosted.poll(attempt.id, (descriptor) => this.workspaceIdFor(descriptor)));
    if (!connection || !isCurrent()) return null;
    attempt.connection = connection;
    if (!hasRecords(connection)) throw new HostedError("workspace-not-ready");

    const workspaceId = await this.workspaceIdFor(connection);
    if (!isCurrent()) return null;
    const known = this.workspaces.getWorkspace(workspaceId);
    // The user's own folder, connected in its settings, stays what it is.
    const { name } =
      known && !isHostedWorkspace(known)
        ? known
        : await registerHostedWorkspace(this.workspaces, workspaceId, connection);
    if (!isCurrent()) return null;
    attempt.result = { workspaceId, name };
    return attempt.result;
  }

  /** Whoever connects the same hosted workspace again comes back to the same entry. */
  private async workspaceIdFor({ binding }: HostedConnection): Promise<string> {
    const wanted = hostedIdentity(binding);
    for (const { id } of this.workspaces.getWorkspaces()) {
      // Another workspace's unreadable sign-in is no reason to refuse this one.
      const identity = await this.hosted.identity(id).catch(() => null);
      if (identity === wanted && !(await this.showsOwnContent(id))) return id;
    }
    return `hosted-${sha256(wanted).slice(0, DIGEST_LENGTH_IN_ID)}`;
  }

  /**
   * The workspaces with a hosted connection, the most recently active first. One whose sign-in can't be read is left
   * out: the others, folders among them, must stay within reach.
   */
  async catalog(): Promise<HostedCatalogEntry[]> {
    const entries = await Promise.all(
      this.workspaces.getWorkspaces().map(async ({ id }): Promise<HostedCatalogEntry | null> => {
        const connection = await this.hosted.descriptor(id).catch(() => null);
        return connection && !(await this.showsOwnContent(id)) ? { workspaceId: id, connection } : null;
      }),
    );
    return entries.filter((entry) => entry !== null);
  }
}
