/*
 * Answers the application's IPC calls about hosted workspaces. Calls about an attempt to connect
 * go to the onboarding service, while those about an existing workspace pass a check of its id and
 * then go to the connection service. Both kinds run inside `answer`, so a failed check is reported
 * the same way as failed work. Nothing here polls by itself: after a begin or start, the caller
 * has to ask again until the sign-in is through.
 */
import { answering, refusal } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import { appLog } from "@main/log/app-log";
import { syncHostedWorkspaceName } from "@main/workspaces/hosted-workspaces";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { DeviceAuthorization } from "@shared/hosted/sign-in";
import * as z from "zod";
import type { HostedConnectionService } from "./hosted-connection-service";
import { HostedError } from "./hosted-error";
import type { HostedOnboardingService } from "./hosted-onboarding-service";
import { invitationUrl } from "./invitation-url";

interface HostedHandlerServices {
  hosted: HostedConnectionService;
  onboarding: HostedOnboardingService;
  /** The service that this run of the application signs in to. */
  origin: string;
  workspaceManager: WorkspaceManager;
  /** Fails for an id that no workspace has. */
  assertWorkspace(id: unknown): void;
  /** Whether a workspace that is signed out is back with the pages of its folder. */
  showsOwnContent(workspaceId: string): Promise<boolean>;
}

/**
 * No options at all are fine, but an unknown key or another intent is not: `{ intent: "create" }`
 * passes, `{ intent: "join" }` is refused as "invalid".
 */
const onboardingOptions = z.optional(
  z.strictObject({
    intent: z.optional(z.enum(["sign-in", "create"])),
    invitationUrl: z.optional(z.string()),
  }),
);

const answer = answering(refusal(HostedError), "storage");

/**
 * Arguments arrive over IPC as unknown values, so their type is checked at run time.
 */
function asText(value: unknown): string {
  if (typeof value !== "string") throw new HostedError("invalid");
  return value;
}

/** Connecting to hosted workspaces, and what stands between one workspace and the service. */
export function registerHostedHandlers(
  { handle, broadcast, shell }: IpcContext,
  { hosted, onboarding, origin, workspaceManager, assertWorkspace, showsOwnContent }: HostedHandlerServices,
): void {
  /** Without a browser the sign-in still runs, and the page shows the code and the address. */
  async function openSignIn({ browserUrl, verificationUri }: DeviceAuthorization): Promise<void> {
    try {
      // The local page submits the code by itself; at the service's own address the user has to
      // type it.
      await shell.opener.openUrl(browserUrl ?? verificationUri);
    } catch (error) {
      appLog.warn("hosted", "Could not open the browser to sign in", error);
    }
  }

  handle("hosted:begin", (options) =>
    answer(async () => {
      const { data, success } = onboardingOptions.safeParse(options);
      if (!success) throw new HostedError("invalid");
      const authorization = await onboarding.begin(data);
      await openSignIn(authorization);
      return authorization;
    }),
  );
  handle("hosted:finish", (attemptId) => answer(() => onboarding.finish(asText(attemptId))));
  handle("hosted:cancel", (attemptId) =>
    answer(() => {
      onboarding.cancel(asText(attemptId));
      return null;
    }),
  );
  handle("hosted:catalog", () => answer(() => onboarding.catalog()));
  handle("hosted:origin", () => answer(() => origin));
  handle("hosted:invitation", (link) =>
    answer(async () => {
      // What gets opened is the address `invitationUrl` returns for this run's origin, not the
      // text that came in.
      const url = invitationUrl(asText(link), origin);
      if (!url) throw new HostedError("invalid");
      await shell.opener.openUrl(url);
      return null;
    }),
  );

  // Checks the id inside `answer`, before any work starts, so `work` only sees ids that
  // `assertWorkspace` let through.
  const ofWorkspace = <Value>(id: unknown, work: (workspaceId: string) => Value | Promise<Value>) =>
    answer(() => {
      const workspaceId = asText(id);
      assertWorkspace(workspaceId);
      return work(workspaceId);
    });

  handle("hosted:pending", (id) => ofWorkspace(id, (workspaceId) => hosted.pendingRequests(workspaceId)));
  handle("hosted:resume", (id, key) =>
    ofWorkspace(id, async (workspaceId) => {
      const reply = await hosted.resumeRequest(workspaceId, asText(key));
      // Reached only once the resumed write has succeeded; a failure skips the broadcast.
      broadcast("content:changed", workspaceId);
      return reply;
    }),
  );
  handle("hosted:status", (id) =>
    ofWorkspace(id, async (workspaceId) => {
      const connection = await hosted.status(workspaceId);
      // Without a sign-in there is no name to take over.
      if (!connection) return null;
      await syncHostedWorkspaceName(workspaceManager, workspaceId, connection);
      // The flag is added to a copy and only when true; otherwise the key is missing rather than
      // false.
      return (await showsOwnContent(workspaceId)) ? { ...connection, showsOwnContent: true } : connection;
    }),
  );
  handle("hosted:rename", (id, input) =>
    ofWorkspace(id, async (workspaceId) => {
      const binding = workspaceManager.getWorkspace(workspaceId)?.hostedBinding;
      const identity = await hosted.identity(workspaceId);
      // The workspace's own binding must match the identity signed in under its id, or the rename
      // could reach a different hosted workspace. Without a sign-in the identity is null, which is
      // refused here too.
      if (!binding || hostedIdentity(binding) !== identity) throw new HostedError("invalid");
      const connection = await hosted.renameWorkspace(workspaceId, input);
      // The local name follows only after the service has accepted the new one, so a refused
      // rename leaves it as it was.
      await syncHostedWorkspaceName(workspaceManager, workspaceId, connection);
      return connection;
    }),
  );
  handle("hosted:start", (id, serviceOrigin) =>
    ofWorkspace(id, async (workspaceId) => {
      // The origin comes from the caller here, and `startSignIn` refuses one that is not an HTTPS
      // origin. No options are passed, so the browser page posts the intent "sign-in".
      const authorization = await hosted.start(workspaceId, asText(serviceOrigin));
      await openSignIn(authorization);
      return authorization;
    }),
  );
  // Without a destination the grant is kept under the workspace's own id. Signing in with another
  // identity than its former grant therefore fails with "other-account".
  handle("hosted:poll", (id) => ofWorkspace(id, (workspaceId) => hosted.poll(workspaceId)));
  handle("hosted:disconnect", (id) =>
    ofWorkspace(id, async (workspaceId) => {
      await hosted.disconnect(workspaceId);
      return null;
    }),
  );
}
