/*
 * Answers the requests about shared client conversations by calling the share service and wrapping
 * its results in envelopes. Attaching and syncing also report the connected account to
 * keepCurrent, but only after the share service has succeeded.
 */
import type { AccountKind } from "@shared/comms/account-requests";
import { type Answers, envelope } from "../comms-call";
import type { CommsClientShareService } from "./comms-client-share-service";

/** `keepCurrent` is told whose shares have to be kept up to date from now on. */
export function clientConversationAnswers(
  shares: CommsClientShareService,
  keepCurrent: (accountId: string) => void,
): Answers<Extract<AccountKind, `clientConversation${string}`>> {
  return {
    clientConversationCatalog: async (_request, { workspaceId }) =>
      envelope("client_conversation_catalog", await shares.catalog(workspaceId)),

    clientConversationPreview: async ({ conversationId }) =>
      envelope("client_conversation_preview", { preview: await shares.preview(conversationId) }),

    async clientConversationAttach({ conversationId, partnerId }, { workspaceId, connection }) {
      const attached = await shares.attach(workspaceId, conversationId, partnerId);
      // A first sync that fails doesn't throw but comes back as syncPending, so the account is
      // reported then too.
      keepCurrent(connection.binding.accountId);
      return envelope("client_conversation_attached", attached);
    },

    async clientConversationDetach({ shareId }, { workspaceId }) {
      await shares.detach(workspaceId, shareId);
      return envelope("client_conversation_detached");
    },

    async clientConversationSync(_request, { workspaceId, connection }) {
      const { accountId } = connection.binding;
      const counts = await shares.syncAll(accountId);
      // Asked after the sync, which may have confirmed shares that had no id yet; only shares with
      // an id count here.
      if (await shares.hasShares(accountId)) keepCurrent(accountId);
      return envelope("client_conversation_synced", { ...counts, ...(await shares.catalog(workspaceId)) });
    },
  };
}
