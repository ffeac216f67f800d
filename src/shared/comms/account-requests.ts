import { isString } from "@shared/util/guards";
import { anyObject, boundedList, boundedText, digest, filledText, unchecked } from "@shared/util/shapes";
import * as z from "zod/mini";
import { MAX_RECIPIENTS, MAX_REPLY_TEXT, MAX_SUBJECT } from "./limits";
import { absent, argumentId, fieldsOf, hostedToken, matching, nothing } from "./request-parts";

// Requests that the host answers itself: about the user's consent, a picked document, and what the hosted service keeps
// of their memories, mail, people and clients.

interface Rule<Fields extends z.ZodMiniType = z.ZodMiniType> {
  /** All that the request holds besides `kind`. */
  fields: Fields;
  refusal: string;
  /** What is looked at before the rest, and refused in its own words. */
  first?: Rule;
}

const rule = <Fields extends z.ZodMiniType>(refusal: string, fields: Fields, first?: Rule): Rule<Fields> => ({
  fields,
  refusal,
  first,
});

const consent = <Fields extends z.ZodMiniType>(fields: Fields) => rule("Invalid AI consent request", fields);
const client = <Fields extends z.ZodMiniType>(fields: Fields) =>
  rule("Invalid client conversation request", fields);
const memory = <Fields extends z.ZodMiniType>(fields: Fields) =>
  rule("Invalid owner-private memory request", fields);

const mailbox = rule("Invalid mailbox ID", z.object({ mailboxId: hostedToken }));

const localPersonId = matching(/^(?:person|local):[A-Za-z0-9_-]{1,240}$/);
const localPerson = rule("Invalid local person ID", z.object({ id: localPersonId }));
const cloudPerson = rule("Invalid person ID", z.object({ id: hostedToken }));

const addresses = (min: number) => boundedList(boundedText(320).check(z.includes("@")), MAX_RECIPIENTS, min);

const letter = {
  mailboxId: hostedToken,
  threadId: hostedToken,
  parentMessageId: hostedToken,
  to: addresses(1),
  cc: addresses(0),
  subject: boundedText(MAX_SUBJECT),
  bodyText: boundedText(MAX_REPLY_TEXT),
};

// What is unchecked in these two is left to the hosted service.
const contactPoint = z.object({
  kind: z.enum(["email", "phone", "impp"]),
  value: boundedText(512),
  labels: unchecked<unknown>(),
});
const detail = z.object({
  kind: z.string(),
  displayValue: z.string(),
  label: unchecked<unknown>(),
  valueJson: unchecked<unknown>(),
});

const confirmed = z.literal(true);

/** What the service takes. */
export const MAX_MEMORY_LENGTH = 4_000;

/** The refusal of messages that were edited since the user saw them. */
export const MEMORY_CHANGED = "memory-changed";

export const MEMORY_FIELDS = {
  memoryPreview: z.strictObject({ id: argumentId }),
  memoryPush: z.strictObject({
    id: argumentId,
    messageIds: boundedList(digest, 20, 1),
    /** What the user was shown of them. */
    seen: z.optional(boundedList(boundedText(MAX_MEMORY_LENGTH), 20)),
    confirm: confirmed,
  }),
};

/** Fields that a strict object doesn't name are refused, those that another one doesn't name are passed over. */
const RULES = {
  aiConsentStatus: consent(nothing),
  aiConsentGrant: consent(z.strictObject({ confirm: confirmed })),
  aiConsentRevoke: consent(z.strictObject({ confirm: confirmed })),

  memoryPreview: memory(MEMORY_FIELDS.memoryPreview),
  memoryPush: memory(MEMORY_FIELDS.memoryPush),

  clientConversationCatalog: client(nothing),
  clientConversationPreview: client(z.strictObject({ conversationId: z.string() })),
  clientConversationAttach: client(
    z.strictObject({ conversationId: z.string(), partnerId: z.string(), confirmShare: confirmed }),
  ),
  clientConversationDetach: client(z.strictObject({ shareId: z.string(), confirmRemove: confirmed })),
  clientConversationSync: client(nothing),

  privateMailboxes: rule("Invalid private mail request", nothing),
  privateDraftFind: rule(
    "Invalid draft lookup",
    z.strictObject({ mailboxId: hostedToken, parentMessageId: hostedToken }),
    mailbox,
  ),
  privateDraftSave: rule(
    "Invalid private draft",
    z.union([
      z.strictObject({ ...letter, draftId: absent, expectedRevision: absent }),
      z.strictObject({ ...letter, draftId: hostedToken, expectedRevision: digest }),
    ]),
    mailbox,
  ),

  cloudSourceSetup: rule(
    "Invalid setup source",
    z.object({ source: z.enum(["messages", "calls", "whatsapp", "voice_memos"]) }),
    rule("Invalid setup request", z.strictObject({ source: unchecked<unknown>() })),
  ),
  cloudLinkShow: localPerson,
  cloudLinkRemove: localPerson,
  cloudLinkConfirm: rule(
    "Invalid cloud person ID",
    z.object({ id: localPersonId, cloudPersonId: hostedToken }),
    localPerson,
  ),
  cloudPeople: rule("Invalid query", z.object({ q: z.optional(boundedText(200)) })),
  cloudPersonCreate: rule("Invalid name", z.object({ name: filledText(200) })),
  cloudPerson,
  cloudPhoto: cloudPerson,
  cloudPhotoRemove: cloudPerson,
  cloudPhotoUpload: cloudPerson,
  cloudPointAdd: rule(
    "Invalid contact point",
    z.object({ id: hostedToken, point: contactPoint }),
    cloudPerson,
  ),
  cloudPointRetire: rule(
    "Invalid contact point",
    z.object({ id: hostedToken, pointId: hostedToken }),
    cloudPerson,
  ),
  cloudPointPatch: rule(
    "Invalid contact point change",
    z.object({ id: hostedToken, pointId: hostedToken, labels: boundedList(filledText(80), 8) }),
    cloudPerson,
  ),
  cloudDetailAdd: rule("Invalid detail", z.object({ id: hostedToken, detail }), cloudPerson),
  cloudDetailRetire: rule(
    "Invalid detail",
    z.object({ id: hostedToken, detailId: hostedToken }),
    cloudPerson,
  ),
  cloudDetailPatch: rule(
    "Invalid detail change",
    z.object({
      id: hostedToken,
      detailId: hostedToken,
      displayValue: boundedText(1_000),
      valueJson: anyObject,
      label: unchecked<unknown>(),
    }),
    cloudPerson,
  ),

  pickDocument: rule("Invalid comms request", nothing),
} satisfies Record<string, Rule>;

export type AccountKind = keyof typeof RULES;
export type AccountRequest<Kind extends AccountKind = AccountKind> = {
  [Each in Kind]: { kind: Each } & z.infer<(typeof RULES)[Each]["fields"]>;
}[Kind];

/** A kind that no rule knows is refused in the words of its family. */
function unknownRule(kind: string): Rule | undefined {
  if (kind.startsWith("clientConversation")) return client(z.never());
  if (kind.startsWith("cloud")) return rule("Unsupported private People operation", z.never(), cloudPerson);
  return undefined;
}

function assertKept({ fields, refusal, first }: Rule, value: Record<string, unknown>): void {
  if (first) assertKept(first, value);
  if (!fields.safeParse(value).success) throw new Error(refusal);
}

/** The request when it is one of these; undefined when it is another. Fails with words for the user. */
export function accountRequest(value: Record<string, unknown>): AccountRequest | undefined {
  const kind = isString(value.kind) ? value.kind : "";
  const rule = Object.hasOwn(RULES, kind) ? RULES[kind as AccountKind] : unknownRule(kind);
  if (!rule) return undefined;
  assertKept(rule, fieldsOf(value, "kind"));
  return value as AccountRequest;
}
