import { formatIpcError } from "@renderer/util/ipc-error";
import { PROVIDER_RULES, type Provider, providerOf } from "@shared/comms/share-providers";
import { stringOrEmpty } from "@shared/util/loose";
import { createStaleGuard } from "@shared/util/stale-guard";
import * as z from "zod/mini";
import { createStore } from "zustand/vanilla";
import type { Conversation } from "../conversations/conversation";
import { figure, flag, list, number, record, text } from "../reply-parts";
import type { requestComms } from "../request";

/** For a failure without words. Like the host's own, they are English. */
const NO_REVIEW = "Could not review this conversation.";
const NOT_ATTACHED = "Could not attach conversation.";
const NOT_DETACHED = "Could not detach conversation.";
const NO_SYNC = "Sync failed";

/** Clients, each with the team that would read the conversation, and what they have been given. */
const catalogReply = record({
  engagements: list(
    record({
      partnerId: text,
      name: text,
      teamName: text,
      teamMembers: list(text),
      whatsappGroupName: text,
    }),
  ),
  shares: list(
    record({ id: text, partnerName: text, sourceChatId: text, sourceAccountId: text, lastSyncAt: text }),
  ),
  /** How many shares the sync that was asked for could not bring up to date. */
  failed: number,
});
type Catalog = z.infer<typeof catalogReply>;
export type Share = Catalog["shares"][number];

const previewReply = record({
  /** What would leave the computer. */
  preview: record({
    chatName: text,
    sourceAccountId: text,
    chatId: text,
    count: figure,
    firstAvailableAt: text,
    lastAvailableAt: text,
    /** Undefined when they aren't known. */
    senders: z.transform((names) => (Array.isArray(names) ? names.map(stringOrEmpty) : undefined)),
    coverageNote: text,
  }),
});
export type SharePreview = z.infer<typeof previewReply>["preview"];

const attachReply = record({ syncPending: flag });

interface ClientShareState {
  open: boolean;
  busy: boolean;
  catalog: Catalog;
  preview: SharePreview | null;
  partnerId: string;
  /** The user's two consents: to share, and to remove what was shared. */
  confirmed: boolean;
  removeConfirmed: boolean;
  error: string;
  notice: "attached" | "initialPending" | "detached" | "syncComplete" | "syncFailed" | null;
}

const START: ClientShareState = {
  open: false,
  busy: false,
  catalog: catalogReply.parse(null),
  preview: null,
  partnerId: "",
  confirmed: false,
  removeConfirmed: false,
  error: "",
  notice: null,
};

/** Where the conversation comes from, unless it is one that can't be shared. */
export function shareProvider({ channel, chat_id }: Conversation): Provider | undefined {
  const provider = providerOf(channel);
  return provider && PROVIDER_RULES[provider].chatId.test(chat_id) ? provider : undefined;
}

/** The clients that the conversation can be shared with. A WhatsApp group belongs to the one that names it. */
export function eligibleEngagements(provider: Provider, { catalog, preview }: ClientShareState) {
  return catalog.engagements.filter(
    ({ whatsappGroupName }) => provider !== "whatsapp" || whatsappGroupName === preview?.chatName,
  );
}

export const attachedShares = ({ chat_id, account }: Conversation, { shares }: Catalog) =>
  shares.filter((share) => share.sourceChatId === chat_id && share.sourceAccountId === account);

/** Sharing one conversation with the team of a client. Nothing leaves the computer before `attach`. */
export function createClientShare(
  conversation: Conversation,
  provider: Provider,
  request: typeof requestComms,
) {
  const { id: conversationId } = conversation;
  const store = createStore<ClientShareState>(() => START);
  const { getState: now, setState: set } = store;
  const newestCatalog = createStaleGuard();

  /** One step at a time. */
  async function step(fallback: string, run: () => Promise<Partial<ClientShareState>>): Promise<void> {
    if (now().busy) return;
    set({ busy: true, error: "", notice: null });
    const outcome = await run().catch((error: unknown) => ({ error: formatIpcError(error) || fallback }));
    set({ ...outcome, busy: false });
  }

  /** A sync that was asked for earlier must not bring back a share that is gone. */
  async function readCatalog(
    kind: "clientConversationCatalog" | "clientConversationSync",
  ): Promise<{ catalog: Catalog; news: Partial<ClientShareState> }> {
    const isNewest = newestCatalog.begin();
    const catalog = catalogReply.parse(await request({ kind }));
    return { catalog, news: isNewest() ? { catalog } : {} };
  }

  return {
    store,
    conversation,
    provider,

    review() {
      set({ open: true });
      return step(NO_REVIEW, async () => {
        const [{ news }, reply] = await Promise.all([
          readCatalog("clientConversationCatalog"),
          request({ kind: "clientConversationPreview", conversationId }),
        ]);
        return { ...news, preview: previewReply.parse(reply).preview };
      });
    },

    close: () => set({ open: false }),
    choose: (partnerId: string) => set({ partnerId, confirmed: false }),
    confirm: (confirmed: boolean) => set({ confirmed }),
    confirmRemoval: (removeConfirmed: boolean) => set({ removeConfirmed }),

    async attach(): Promise<void> {
      const { confirmed, partnerId } = now();
      const isEligible = eligibleEngagements(provider, now()).some((each) => each.partnerId === partnerId);
      if (!confirmed || !isEligible) return;
      await step(NOT_ATTACHED, async () => {
        const share = { conversationId, partnerId, confirmShare: true } as const;
        const reply = await request({ kind: "clientConversationAttach", ...share });
        const { syncPending } = attachReply.parse(reply);
        const { news } = await readCatalog("clientConversationCatalog");
        return { ...news, confirmed: false, notice: syncPending ? "initialPending" : "attached" };
      });
    },

    async detach(shareId: string): Promise<void> {
      if (!now().removeConfirmed) return;
      await step(NOT_DETACHED, async () => {
        await request({ kind: "clientConversationDetach", shareId, confirmRemove: true });
        const { news } = await readCatalog("clientConversationCatalog");
        return { ...news, removeConfirmed: false, notice: "detached" };
      });
    },

    async sync(): Promise<void> {
      const before = attachedShares(conversation, now().catalog);
      try {
        const { catalog, news } = await readCatalog("clientConversationSync");
        const shares = attachedShares(conversation, catalog);
        // Another computer may have made the share, which then can't be sent from here.
        const isSent = shares.every(({ id, lastSyncAt }) =>
          before.every((share) => share.id !== id || share.lastSyncAt !== lastSyncAt),
        );
        const outcome = catalog.failed > 0 || !isSent ? "syncFailed" : "syncComplete";
        // A share that was removed meanwhile is neither.
        set({ ...news, notice: shares.length > 0 ? outcome : null });
      } catch (error) {
        set({ error: formatIpcError(error) || NO_SYNC });
      }
    },
  };
}

export type ClientShare = ReturnType<typeof createClientShare>;
