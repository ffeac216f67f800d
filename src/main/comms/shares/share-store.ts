import { join } from "node:path";
import { readSealed, writeSealed } from "@main/hosted/sealed-file";
import type { SecureStringCodec } from "@main/hosted/secure-codec";
import { PROVIDERS } from "@shared/comms/share-providers";
import { createSerialQueue } from "@shared/util/serial-queue";
import { z } from "zod";

const FILE = "client-conversation-shares.v1.bin";

const text = z.string().min(1);

const storedShare = z.object({
  /** Empty until the service has confirmed the share. */
  shareId: z.string(),
  workspaceId: text,
  ownerAccountId: text,
  partnerId: text,
  conversationId: text,
  chatId: text,
  /** The first shares were all of one provider, and don't name it. */
  provider: z.enum(PROVIDERS).optional(),
  /** Signs what is sent; PKCS#8, in base64url. */
  privateKey: text,
});

export type ClientConversationShare = Required<z.infer<typeof storedShare>>;

const storedShares = z.array(storedShare);
const isStored = (value: unknown): value is z.infer<typeof storedShares> =>
  storedShares.safeParse(value).success;

export type ShareStore = ReturnType<typeof createShareStore>;

/** The conversations that are shared with clients, encrypted. */
export function createShareStore(directory: string, codec: SecureStringCodec) {
  const path = join(directory, FILE);
  const inTurn = createSerialQueue();

  async function read(): Promise<ClientConversationShare[]> {
    const stored = (await readSealed(codec, path)) ?? [];
    if (!isStored(stored)) throw new Error("Saved client conversation shares are unavailable");
    return stored.map((share) => ({ ...share, provider: share.provider ?? "whatsapp" }));
  }

  return {
    load: () => inTurn(read),
    /** `change` gets the shares as they are at that moment, so that nobody's change is lost. */
    update: (change: (shares: ClientConversationShare[]) => ClientConversationShare[]) =>
      inTurn(async () => {
        const shares = change(await read());
        await writeSealed(codec, path, shares);
        return shares;
      }),
  };
}
