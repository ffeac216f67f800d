import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import { HostedError } from "@main/hosted/hosted-error";
import { ENTERPRISE_SLUG } from "@main/hosted/requests/enterprise-comms";
import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { listOf, recordOf, stringOf } from "@shared/util/loose";
import type { CommsBridge } from "../comms-bridge";
import { batchBody, createShareKey, cutBatches, publicKeyOf, signatureHeaders } from "./share-batch";
import { type ClientConversationShare, createShareStore, type ShareStore } from "./share-store";
import { type ClientConversationPreview, walkConversation } from "./walk-conversation";

const PATH = "/api/v2/enterprise/client-conversations";
const MAX_CONVERSATION_ID_LENGTH = 256;

const PARTNER_ID = /^p_[\w-]{1,100}$/;
const SHARE_ID = /^[\w-]{1,100}$/;

/** What makes two shares the same, whether or not the service has confirmed them. */
const SUBJECT = [
  "workspaceId",
  "ownerAccountId",
  "partnerId",
  "conversationId",
  "chatId",
  "provider",
] as const;
type ShareSubject = Pick<ClientConversationShare, (typeof SUBJECT)[number]>;

const isFor = (subject: ShareSubject) => (share: ClientConversationShare) =>
  SUBJECT.every((name) => share[name] === subject[name]);

const clientIn = ({ engagements }: Record<string, unknown>, partnerId: string) =>
  listOf(engagements)
    .map(recordOf)
    .find((engagement) => engagement.partnerId === partnerId);

/** Copies of conversations that the user shares with a client's team, each signed with a key of its own. */
export class CommsClientShareService {
  private readonly store: ShareStore;
  /** The ids of shares that the user has given up since the start: confirming one of them would make it anew. */
  private readonly givenUp = new Set<unknown>();

  constructor(
    directory: string,
    codec: SecureStringCodec,
    private readonly hosted: HostedConnectionService,
    private readonly bridge: Pick<CommsBridge, "request">,
  ) {
    this.store = createShareStore(directory, codec);
  }

  /** The teams and the shares that the service knows. */
  async catalog(workspaceId: string): Promise<Record<string, unknown>> {
    await this.assertWorkspace(workspaceId);
    return recordOf(await this.hosted.enterpriseCommsRequest(workspaceId, PATH, "GET"));
  }

  async hasShares(ownerAccountId: string): Promise<boolean> {
    return (await this.confirmed(ownerAccountId)).length > 0;
  }

  async preview(conversationId: string): Promise<ClientConversationPreview> {
    if (conversationId.length > MAX_CONVERSATION_ID_LENGTH) throw new Error("Invalid conversation");
    return walkConversation(this.bridge, conversationId, () => {});
  }

  /** Sharing the same conversation with the same client again renews the share. */
  async attach(workspaceId: string, conversationId: string, partnerId: string) {
    const ownerAccountId = await this.assertWorkspace(workspaceId);
    if (!PARTNER_ID.test(partnerId)) throw new Error("Invalid client record");
    const client = clientIn(await this.catalog(workspaceId), partnerId);
    if (!client) throw new Error("Assign a client team first");

    const preview = await this.preview(conversationId);
    const { provider, chatId, chatName } = preview;
    if (provider === "whatsapp" && chatName !== client.whatsappGroupName) {
      throw new Error("The selected WhatsApp group does not match this client");
    }
    const subject = { workspaceId, ownerAccountId, partnerId, conversationId, chatId, provider };
    const share = await this.confirm(await this.keep(subject), preview);
    const syncPending = await this.syncOne(share).then(
      () => false,
      () => true,
    );
    return { shareId: share.shareId, preview, syncPending };
  }

  /** Sends every share of the account that the service has, whole. */
  async syncAll(ownerAccountId: string): Promise<{ attempted: number; failed: number }> {
    const unconfirmed = await this.confirmLost(ownerAccountId);
    const shares = await this.confirmed(ownerAccountId);
    const listed = new Map<string, unknown[] | null>();
    let failed = unconfirmed;
    for (const share of shares) {
      const { workspaceId, shareId } = share;
      if (!listed.has(workspaceId)) listed.set(workspaceId, await this.listedIds(workspaceId));
      // No message leaves for a share that was removed. It stays here, since a list may be short for a moment.
      if (listed.get(workspaceId)?.includes(shareId) === false) continue;
      await this.syncOne(share).catch(() => {
        failed += 1;
      });
    }
    return { attempted: shares.length + unconfirmed, failed };
  }

  async detach(workspaceId: string, shareId: string): Promise<void> {
    await this.assertWorkspace(workspaceId);
    if (!SHARE_ID.test(shareId)) throw new Error("Invalid share");
    this.givenUp.add(shareId);
    const body = JSON.stringify({ confirmShareId: shareId });
    try {
      await this.hosted.enterpriseCommsRequest(workspaceId, `${PATH}/${shareId}`, "DELETE", body);
    } catch (error) {
      // It may be gone already: removed from elsewhere, or by a request whose answer was lost.
      if ((await this.listedIds(workspaceId))?.includes(shareId) !== false) throw error;
    }
    await this.store.update((shares) => shares.filter((share) => share.shareId !== shareId));
  }

  /** The shares that the service knows; null when it doesn't tell. */
  private async listedIds(workspaceId: string): Promise<unknown[] | null> {
    const { shares } = await this.catalog(workspaceId).catch(() => recordOf(null));
    return Array.isArray(shares) ? shares.map((share) => recordOf(share).id) : null;
  }

  /** Answers the account that the workspace is connected with. */
  private async assertWorkspace(workspaceId: string): Promise<string> {
    const connection = await this.hosted.descriptor(workspaceId);
    if (connection?.workspaceSlug !== ENTERPRISE_SLUG || connection.binding.visibility !== "agency") {
      throw new Error("Switch Oru to a connected Morlex Enterprise workspace first");
    }
    return connection.binding.accountId;
  }

  private async confirmed(ownerAccountId: string): Promise<ClientConversationShare[]> {
    const shares = await this.store.load();
    return shares.filter((share) => share.ownerAccountId === ownerAccountId && share.shareId !== "");
  }

  /** The stored share, or a new one: its key is on disk before the service hears of it, and serves the next try too. */
  private async keep(subject: ShareSubject): Promise<ClientConversationShare> {
    const fresh = { shareId: "", ...subject, privateKey: createShareKey() };
    const shares = await this.store.update((known) =>
      known.some(isFor(subject)) ? known : [...known, fresh],
    );
    return shares.find(isFor(subject)) ?? fresh;
  }

  /** The share with the id that the service gives it, also on disk. */
  private async confirm(
    pending: ClientConversationShare,
    preview: ClientConversationPreview,
  ): Promise<ClientConversationShare> {
    const share = { ...pending, shareId: await this.register(pending, preview) };
    await this.store.update((shares) => [...shares.filter((known) => !isFor(pending)(known)), share]);
    return share;
  }

  /** Confirms the shares that the service made without its answer getting here; tells how many could not be. */
  private async confirmLost(ownerAccountId: string): Promise<number> {
    let failed = 0;
    for (const share of await this.store.load()) {
      if (share.shareId || share.ownerAccountId !== ownerAccountId) continue;
      await this.confirmListed(share).catch((error: unknown) => {
        // The service has it from another computer, with the key of that one.
        if (!(error instanceof HostedError && error.code === "draft-conflict")) failed += 1;
      });
    }
    return failed;
  }

  /** One that never got there, or was removed since, is for the user to share again. */
  private async confirmListed(pending: ClientConversationShare): Promise<void> {
    const { workspaceId, partnerId, conversationId, chatId } = pending;
    const catalog = await this.catalog(workspaceId).catch(() => recordOf(null));
    const client = clientIn(catalog, partnerId);
    const listed = listOf(catalog.shares)
      .map(recordOf)
      .filter((share) => share.sourceChatId === chatId && share.partnerName === client?.name);
    if (listed.length === 0) return;
    await this.assertOwner(pending);
    const preview = await this.preview(conversationId);
    const share = listed.find(({ sourceAccountId }) => sourceAccountId === preview.sourceAccountId);
    if (share && !this.givenUp.has(share.id)) await this.confirm(pending, preview);
  }

  private async register(
    { workspaceId, partnerId, privateKey }: ClientConversationShare,
    preview: ClientConversationPreview,
  ): Promise<string> {
    const body = JSON.stringify({
      partnerId,
      provider: preview.provider,
      sourceAccountId: preview.sourceAccountId,
      sourceChatId: preview.chatId,
      chatName: preview.chatName,
      publicKey: publicKeyOf(privateKey),
      coverageFirstAt: preview.firstAvailableAt,
      coverageLastAt: preview.lastAvailableAt,
      coverageNote: preview.coverageNote,
      confirmShare: true,
    });
    const reply = await this.hosted.enterpriseCommsRequest(workspaceId, PATH, "POST", body);
    const shareId = stringOf(recordOf(reply).shareId);
    if (!shareId || !SHARE_ID.test(shareId)) throw new Error("Share confirmation was invalid");
    return shareId;
  }

  private async syncOne(share: ClientConversationShare): Promise<void> {
    const { conversationId, chatId, provider } = share;
    await this.assertOwner(share);
    const preview = await walkConversation(this.bridge, conversationId, async (messages, read) => {
      if (read.chatId !== chatId || read.provider !== provider) {
        throw new Error("Source conversation changed");
      }
      for (const batch of cutBatches(messages, batchBody(share, [], read, false))) {
        await this.signedBatch(share, batchBody(share, batch, read, false));
      }
    });
    await this.signedBatch(share, batchBody(share, [], preview, true));
  }

  private async signedBatch(share: ClientConversationShare, body: string): Promise<void> {
    const { workspaceId, shareId, privateKey } = share;
    const path = `${PATH}/${shareId}/batches`;
    const headers = signatureHeaders(privateKey, path, body);
    // A long conversation takes its time, and somebody else may have signed in meanwhile.
    await this.assertOwner(share);
    await this.hosted.enterpriseCommsRequest(workspaceId, path, "POST", body, headers);
  }

  private async assertOwner({ workspaceId, ownerAccountId }: ClientConversationShare): Promise<void> {
    const connection = await this.hosted.descriptor(workspaceId);
    const isOwner = connection?.binding.accountId === ownerAccountId;
    if (!isOwner || connection.workspaceSlug !== ENTERPRISE_SLUG) {
      throw new Error("Morlex Enterprise connection is unavailable");
    }
  }
}
