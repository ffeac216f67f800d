/*
 * Each request from the page passes the same gate: an active workspace, its hosted connection and
 * the owner guard, in that order. It then goes to the account answers, to the topic path or to the
 * index, with the workspace, connection and window it arrived with held in one `CommsCall`. The
 * topic path and the index path both end in one shared bridge. Consent, shares, outbox and upkeep
 * are built once at registration and live until the returned function stops the background work.
 */
import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import { createSecureCodec } from "@main/hosted/secure-codec";
import { getGuiDataDir, getGuiDataPath } from "@main/storage/app-data-paths";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { type AccountKind, type AccountRequest, accountRequest } from "@shared/comms/account-requests";
import { type CommsEnvelope, validateCommsRequest } from "@shared/comms/comms-request";
import { COMMS_REFUSALS } from "@shared/comms/refusals";
import { recordOf } from "@shared/util/loose";
import { cloudPeopleAnswers } from "./account/cloud-people";
import { assertReviewedContact } from "./account/contact-review";
import { privateMailAnswers } from "./account/private-mail";
import { CommsBridge } from "./comms-bridge";
import { type Answers, type CommsCall, envelope } from "./comms-call";
import { CommsAiConsentService } from "./consent";
import { CommsMemoryOutbox } from "./memory/comms-memory-outbox";
import { CommsMemoryPushService } from "./memory/comms-memory-push-service";
import { previewMemory } from "./memory/conversation-memories";
import { flushRegularly } from "./memory/flush-regularly";
import { rememberMessages } from "./memory/remember-messages";
import { changesIndex, readOwnedIndex } from "./owned-index";
import { CommsOwnerGuard } from "./owner-guard";
import { assertPrivateTopicAccess } from "./private-topics";
import { clientConversationAnswers } from "./shares/client-conversations";
import { CommsClientShareService } from "./shares/comms-client-share-service";
import { createCommsUpkeep } from "./upkeep";

const PDF_FILTER = { name: "PDF", extensions: ["pdf"] };

/** The one way from the page to the user's private messages. Returns what ends the work behind it at a quit. */
export function registerCommsHandlers(
  { handle, shell, workspaceManager }: WorkspaceContext,
  hosted: HostedConnectionService,
): () => void {
  const directory = getGuiDataDir();
  // Shared by the client shares and the memory outbox. The factory makes the codec's errors a
  // `HostedError` of kind "storage".
  const codec = createSecureCodec(shell.secrets, () => new HostedError("storage"));
  const bridge = new CommsBridge();
  const guard = new CommsOwnerGuard(directory);
  const consent = new CommsAiConsentService(getGuiDataPath("comms-ai-consent.json"));
  // The same renewal serves the upkeep and `askIndex`.
  const renewCopy = readOwnedIndex(bridge, directory);
  const shares = new CommsClientShareService(directory, codec, hosted, bridge);
  const memories = new CommsMemoryPushService(hosted);
  const outbox = new CommsMemoryOutbox(getGuiDataPath("comms-memory-outbox.json"), codec, memories, hosted);
  const stopFlushing = flushRegularly(outbox);
  const upkeep = createCommsUpkeep({ workspaceManager, hosted, bridge, guard, consent, shares, renewCopy });

  // The type demands an answer for each account kind, so a new kind without one fails to compile.
  // With spreads, a later entry replaces an earlier one of the same name.
  const answers: Answers<AccountKind> = {
    aiConsentStatus: async () => envelope("ai_consent", await consent.status()),
    aiConsentGrant: async () => envelope("ai_consent", await consent.grantGmail()),
    aiConsentRevoke: async () => envelope("ai_consent", await consent.revoke()),
    memoryPreview: ({ id }) => previewMemory(bridge, id),
    memoryPush: ({ id, messageIds, seen }) =>
      rememberMessages({ bridge, hosted, guard, memories, outbox }, id, messageIds, seen),
    ...clientConversationAnswers(shares, upkeep.keepCurrent),
    ...privateMailAnswers(hosted),
    ...cloudPeopleAnswers({ hosted, bridge, dialogs: shell.dialogs, opener: shell.opener }),
    async pickDocument(_request, { window }) {
      const paths = await shell.dialogs.open({ kind: "file", filters: [PDF_FILTER], parent: window });
      const [path] = paths;
      // Exactly one path goes on: none or two both end as cancelled. That reply is written out
      // because `envelope` would give it schema version 2.
      if (path === undefined || paths.length > 1)
        return { schema_version: 1, operation: "document_cancelled" };
      return bridge.inspectLocal(path);
    },
  };

  async function askForTopics(value: unknown, { workspaceId, connection }: CommsCall) {
    async function assertAccess() {
      // Asked for anew at each check, then compared with the connection and workspace from the
      // start of the request.
      const current = await hosted.privateTopicAccess(workspaceId);
      assertPrivateTopicAccess(current, connection, workspaceManager.getActiveWorkspaceId(), workspaceId);
      await guard.assert(current.binding.accountId);
    }
    await assertAccess();
    const reply = await bridge.request(value);
    // Whoever looks at the window now may not be the one who asked.
    await assertAccess();
    // Reached only when the second check passes; otherwise the caller gets the refusal and the
    // reply is dropped.
    return reply;
  }

  async function askIndex(value: unknown, call: CommsCall): Promise<CommsEnvelope> {
    const request = validateCommsRequest(value);
    // Has to come before the bridge is asked, as a refusal here keeps the request from running at
    // all.
    if (request.kind === "personContactReview")
      await assertReviewedContact({ bridge, hosted }, request, call);
    const reply = await bridge.request(request);
    // Runs only after the request has succeeded, and the reply waits for it.
    if (changesIndex(request)) await renewCopy();
    return reply;
  }

  async function serve(value: unknown, call: CommsCall): Promise<CommsEnvelope> {
    const fields = recordOf(value);
    const request = accountRequest(fields);
    if (request) {
      // Looking up by a union of kinds gives a function that TypeScript lets nobody call with a
      // plain `AccountRequest`. The cast holds because the key is the request's own kind.
      const answer = answers[request.kind] as (
        request: AccountRequest,
        call: CommsCall,
      ) => Promise<CommsEnvelope>;
      return answer(request, call);
    }
    // `fields.kind` is still unchecked input here. Kinds without a case go on to `askIndex`, which
    // validates them.
    switch (fields.kind) {
      case "topics":
      case "topicReader":
        return askForTopics(value, call);
      case "classifyOlder":
      case "classifyNew":
        // The status is read for each request, so a revoked consent already counts for the next
        // classification. Without it the tool isn't started.
        if (!(await consent.status()).gmail) return envelope("ai_consent_required", { source: "gmail" });
        break;
      case "attention":
        // Not awaited: the list is answered by `askIndex` below without waiting for the upkeep.
        upkeep.keepCurrent(call.connection.binding.accountId);
    }
    return askIndex(value, call);
  }

  handle(
    "comms:request",
    async (value, { page }) => {
      const workspaceId = workspaceManager.getActiveWorkspaceId();
      const connection = workspaceId === null ? null : await hosted.descriptor(workspaceId);
      // A missing workspace and a workspace without a connection get the same refusal.
      if (workspaceId === null || !connection) throw new Error(COMMS_REFUSALS.notConnected);
      // Stands before `serve`, so that even the consent and account kinds are answered only for
      // the guarded account.
      await guard.assert(connection.binding.accountId);
      return serve(value, { workspaceId, connection, window: page.window });
    },
    "Unauthorized comms sender",
  );

  // The upkeep works through the bridge, so it is stopped first. A request after `dispose` would
  // open the index or writer again.
  return () => {
    upkeep.stop();
    stopFlushing();
    bridge.dispose();
  };
}
