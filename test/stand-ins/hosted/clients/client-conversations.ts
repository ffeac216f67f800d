/*
 * Keeps conversations that staff share with a client's team, in the workspace state under
 * "client-share". A conversation is attached with a public key, signed batches of messages are
 * then merged into it, and it can be listed or detached. The entry function checks workspace,
 * scope and size before it picks the handler by method and path.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { slugOf } from "../connection";
import type { Call } from "../exchange";
import { insist, insistCurrent, insistFound, Refusal } from "../refusal";
import type { Workspace } from "../service";
import { checkSignature, readPublicKey } from "./signature";

const MAX_BODY_BYTES = 512_000;

const ENGAGEMENTS = [
  {
    partnerId: "p_dunn",
    name: "The Dunn family",
    teamName: "Family travel",
    teamMembers: ["Ada Example", "Ilse Brandt"],
    whatsappGroupName: "Dunn Family",
  },
  {
    partnerId: "p_moreau",
    name: "Moreau Design",
    teamName: "Business travel",
    teamMembers: ["Ada Example"],
    whatsappGroupName: "Moreau trips",
  },
];

/**
 * Exactly three decimals of a second are required, so a time without milliseconds is refused.
 */
const time = z.iso.datetime({ precision: 3 });
const provider = z.enum(["whatsapp", "email", "imessage"]);
const coverage = {
  coverageFirstAt: time.nullable(),
  coverageLastAt: time.nullable(),
  coverageNote: z.string(),
};

/**
 * Strict objects refuse unknown fields. The key must be readable at this point, because later
 * batches are checked against it.
 */
const newShare = z.strictObject({
  partnerId: z.string(),
  provider,
  sourceAccountId: z.string().min(1),
  sourceChatId: z.string().min(1).max(320),
  chatName: z.string().min(1),
  publicKey: z.string().refine((key) => readPublicKey(key) !== null),
  ...coverage,
  confirmShare: z.literal(true),
});

const sharedMessage = z.strictObject({
  sourceId: z.string().regex(/^[\w-]{8,256}$/),
  sender: z.string().min(1).max(160),
  at: time,
  text: z.string().min(1).max(20_000),
});

const batch = z.strictObject({
  provider,
  chatId: z.string(),
  observedAt: time,
  final: z.boolean(),
  messages: z.array(sharedMessage).max(20),
  ...coverage,
});

/** A conversation as a client's team sees it. */
export interface SharedConversation extends Omit<z.output<typeof newShare>, "confirmShare"> {
  id: string;
  /**
   * Stays null until a batch marked final has arrived.
   */
  lastSyncAt: string | null;
  messages: z.output<typeof sharedMessage>[];
}

const sharesOf = ({ state }: Workspace) => state.all<SharedConversation>("client-share");

function list(workspace: Workspace) {
  const shares = sharesOf(workspace).map(({ id, partnerId, sourceChatId, sourceAccountId, lastSyncAt }) => ({
    id,
    partnerName: ENGAGEMENTS.find((engagement) => engagement.partnerId === partnerId)?.name,
    sourceChatId,
    sourceAccountId,
    lastSyncAt,
  }));
  return { engagements: ENGAGEMENTS, shares };
}

/** The same conversation, client and key make the same share, however often they are sent. */
function attach(workspace: Workspace, { body }: Call) {
  const { success, data } = newShare.safeParse(body);
  insist(success);
  // The confirmation only has to be present; it is taken out here so that it is not stored with
  // the share.
  const { confirmShare, ...share } = data;
  insistFound(ENGAGEMENTS.find(({ partnerId }) => partnerId === share.partnerId));
  const known = sharesOf(workspace).find(
    ({ partnerId, sourceAccountId, sourceChatId }) =>
      partnerId === share.partnerId &&
      sourceAccountId === share.sourceAccountId &&
      sourceChatId === share.sourceChatId,
  );
  // An existing share keeps its key: attaching the same conversation with another one is refused.
  insistCurrent(!known || known.publicKey === share.publicKey);
  const id = known?.id ?? `share-${randomUUID()}`;
  // The order of the spreads matters: a known share brings back its messages and last sync over
  // the empty defaults, then the new request updates chat name and coverage.
  workspace.state.set("client-share", id, { lastSyncAt: null, messages: [], ...known, ...share, id });
  return { shareId: id };
}

/** A message that comes again takes the place of the former one. */
function receive(workspace: Workspace, call: Call, id: string) {
  const { state } = workspace;
  const share = insistFound(state.get<SharedConversation>("client-share", id));
  // The signature is checked with the key stored at attach time, before anything in the body is
  // used.
  checkSignature(state, call, share.publicKey);
  const { success, data } = batch.safeParse(call.body);
  insist(success && data.provider === share.provider && data.chatId === share.sourceChatId);
  const { messages, final, observedAt, coverageFirstAt, coverageLastAt, coverageNote } = data;
  // A Map keeps the place of a key that is set again: stored a, b and received b, c give a, b, c,
  // with b in its new wording.
  const bySource = new Map([...share.messages, ...messages].map((message) => [message.sourceId, message]));
  state.set("client-share", id, {
    ...share,
    coverageFirstAt,
    coverageLastAt,
    coverageNote,
    messages: [...bySource.values()],
    lastSyncAt: final ? observedAt : share.lastSyncAt,
  });
  // Counts the messages in this batch, including those that replaced an earlier one.
  return { received: messages.length };
}

function detach({ state }: Workspace, { body }: Call, id: string) {
  insistFound(state.get("client-share", id));
  // The body has to repeat the id from the path, so a share is not deleted by a bare request.
  insist(z.strictObject({ confirmShareId: z.literal(id) }).safeParse(body).success);
  state.delete("client-share", id);
  return {};
}

/** Conversations that staff of this one workspace share with a client's team. */
export function answerClientConversations(
  workspace: Workspace,
  capabilities: string[],
  call: Call,
  [id, isBatch]: (string | undefined)[],
) {
  // Sending batches needs a different capability from listing, attaching and detaching.
  const scope = isBatch ? "comms:sync" : "comms:share";
  if (slugOf(workspace) !== "morlex-enterprise" || !capabilities.includes(scope))
    throw new Refusal(403, "scope");
  // Measured on the raw bytes, so 512,000 still passes and one more is refused.
  if (call.bytes.length > MAX_BODY_BYTES) throw new Refusal(413, "too_large");
  if (call.method === "GET" && !id) return list(workspace);
  if (call.method === "POST" && !id) return attach(workspace, call);
  if (call.method === "POST" && id && isBatch) return receive(workspace, call, id);
  if (call.method === "DELETE" && id && !isBatch) return detach(workspace, call, id);
  // Reached by combinations such as GET with an id, or DELETE on the batch path.
  throw new Refusal(405, "method");
}
