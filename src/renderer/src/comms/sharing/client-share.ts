import { formatIpcError } from "@renderer/util/ipc-error";
import { PROVIDER_RULES, type Provider, providerOf } from "@shared/comms/share-providers";
import { createStaleGuard } from "@shared/util/stale-guard";
import { createStore } from "zustand/vanilla";
import { count, numeric, type Row, type requestComms, row, rows, str } from "../replies";

/** For a failure without words. Like the host's own, they are English. */
const NO_REVIEW = "Could not review this conversation.";
const NOT_ATTACHED = "Could not attach conversation.";
const NOT_DETACHED = "Could not detach conversation.";
const NO_SYNC = "Sync failed";

/** A client, and the team that would read the conversation. */
interface Engagement {
  partnerId: string;
  name: string;
  teamName: string;
  teamMembers: string[];
  whatsappGroupName: string;
}

export interface Share {
  id: string;
  partnerName: string;
  sourceChatId: string;
  sourceAccountId: string;
  lastSyncAt: string;
}

interface Catalog {
  engagements: Engagement[];
  shares: Share[];
}

/** What would leave the computer. */
export interface SharePreview {
  chatName: string;
  sourceAccountId: string;
  chatId: string;
  count: number;
  firstAvailableAt: string;
  lastAvailableAt: string;
  /** Undefined when they aren't known. */
  senders?: string[];
  coverageNote: string;
}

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
  catalog: { engagements: [], shares: [] },
  preview: null,
  partnerId: "",
  confirmed: false,
  removeConfirmed: false,
  error: "",
  notice: null,
};

const texts = (value: unknown) => (Array.isArray(value) ? value.map(str) : []);

const catalogOf = (reply: Row): Catalog => ({
  engagements: rows(reply.engagements).map((engagement) => ({
    partnerId: str(engagement.partnerId),
    name: str(engagement.name),
    teamName: str(engagement.teamName),
    teamMembers: texts(engagement.teamMembers),
    whatsappGroupName: str(engagement.whatsappGroupName),
  })),
  shares: rows(reply.shares).map((share) => ({
    id: str(share.id),
    partnerName: str(share.partnerName),
    sourceChatId: str(share.sourceChatId),
    sourceAccountId: str(share.sourceAccountId),
    lastSyncAt: str(share.lastSyncAt),
  })),
});

const previewOf = (preview: Row): SharePreview => ({
  chatName: str(preview.chatName),
  sourceAccountId: str(preview.sourceAccountId),
  chatId: str(preview.chatId),
  count: numeric(preview.count),
  firstAvailableAt: str(preview.firstAvailableAt),
  lastAvailableAt: str(preview.lastAvailableAt),
  senders: Array.isArray(preview.senders) ? texts(preview.senders) : undefined,
  coverageNote: str(preview.coverageNote),
});

/** Where the conversation comes from, unless it is one that can't be shared. */
export function shareProvider({ channel, chat_id }: Row): Provider | undefined {
  const provider = providerOf(str(channel));
  return provider && PROVIDER_RULES[provider].chatId.test(str(chat_id)) ? provider : undefined;
}

/** The clients that the conversation can be shared with. A WhatsApp group belongs to the one that names it. */
export function eligibleEngagements(provider: Provider, { catalog, preview }: ClientShareState) {
  return catalog.engagements.filter(
    ({ whatsappGroupName }) => provider !== "whatsapp" || whatsappGroupName === preview?.chatName,
  );
}

export const attachedShares = ({ chat_id, account }: Row, { shares }: Catalog) =>
  shares.filter((share) => share.sourceChatId === str(chat_id) && share.sourceAccountId === str(account));

/** Sharing one conversation with the team of a client. Nothing leaves the computer before `attach`. */
export function createClientShare(conversation: Row, provider: Provider, request: typeof requestComms) {
  const conversationId = str(conversation.id);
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
  ): Promise<{ reply: Row; news: Partial<ClientShareState> }> {
    const isNewest = newestCatalog.begin();
    const reply = await request({ kind });
    return { reply, news: isNewest() ? { catalog: catalogOf(reply) } : {} };
  }

  return {
    store,
    conversation,
    provider,

    review() {
      set({ open: true });
      return step(NO_REVIEW, async () => {
        const [{ news }, { preview }] = await Promise.all([
          readCatalog("clientConversationCatalog"),
          request({ kind: "clientConversationPreview", conversationId }),
        ]);
        return { ...news, preview: previewOf(row(preview)) };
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
        const { syncPending } = await request({ kind: "clientConversationAttach", ...share });
        const { news } = await readCatalog("clientConversationCatalog");
        return { ...news, confirmed: false, notice: syncPending === true ? "initialPending" : "attached" };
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
      try {
        const { reply, news } = await readCatalog("clientConversationSync");
        set({ ...news, notice: count(reply.failed) > 0 ? "syncFailed" : "syncComplete" });
      } catch (error) {
        set({ error: formatIpcError(error) || NO_SYNC });
      }
    },
  };
}

export type ClientShare = ReturnType<typeof createClientShare>;
