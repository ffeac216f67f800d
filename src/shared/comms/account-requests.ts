import { isString } from "@shared/util/guards";
import {
  type Accepted,
  absent,
  anyRecord,
  anyText,
  argumentId,
  type Check,
  digest,
  type Fields,
  filledText,
  hostedToken,
  keepsRules,
  listOf,
  localPersonId,
  oneOf,
  optional,
  presentKeys,
  textUpTo,
} from "./value-rules";

// Requests that the host answers itself: about the user's consent, a picked document, and what the hosted service keeps
// of their memories, mail, people and clients.

interface Rule {
  /** Checked before anything else: whose mailbox, or which person. */
  subject?: { fields: Fields; refusal: string };
  /** A request keeps one of these rows. */
  rows: Fields[];
  refusal: string;
  /** How fields that are in none of the rows are refused. Without it they are passed over. */
  strangers?: string;
}

const closed = <const Rows extends Fields[]>(refusal: string, ...rows: Rows) => ({
  rows,
  refusal,
  strangers: refusal,
});

const consent = <Row extends Fields>(row: Row) => closed("Invalid AI consent request", row);
const client = <Row extends Fields>(row: Row) => closed("Invalid client conversation request", row);

const inMailbox = <const Rows extends Fields[]>(refusal: string, ...rows: Rows) => ({
  ...closed(refusal, ...rows),
  subject: { fields: { mailboxId: hostedToken }, refusal: "Invalid mailbox ID" },
});

const localPerson = <Row extends Fields>(row: Row) => ({
  subject: { fields: { id: localPersonId }, refusal: "Invalid local person ID" },
  rows: [{ id: localPersonId, ...row }],
  refusal: "Invalid cloud person ID",
});

const cloudPerson = <Row extends Fields>(refusal: string, row: Row) => ({
  subject: { fields: { id: hostedToken }, refusal: "Invalid person ID" },
  rows: [{ id: hostedToken, ...row }],
  refusal,
});

const address: Check<string> = (value): value is string =>
  isString(value) && value.length <= 320 && value.includes("@");

export const MAX_RECIPIENTS = 20;
export const MAX_SUBJECT = 500;
export const MAX_REPLY_TEXT = 100_000;

const reply = {
  mailboxId: hostedToken,
  threadId: hostedToken,
  parentMessageId: hostedToken,
  to: listOf(address, 1, MAX_RECIPIENTS),
  cc: listOf(address, 0, MAX_RECIPIENTS),
  subject: textUpTo(MAX_SUBJECT),
  bodyText: textUpTo(MAX_REPLY_TEXT),
};

interface ContactPointInput {
  kind: "email" | "phone" | "impp";
  value: string;
  /** Left to the hosted service to check. */
  labels?: unknown;
}

const contactPoint: Check<ContactPointInput> = (value): value is ContactPointInput =>
  anyRecord(value) && keepsRules(value, { kind: oneOf("email", "phone", "impp"), value: textUpTo(512) });

interface DetailInput {
  kind: string;
  displayValue: string;
  /** These too are left to the hosted service. */
  label?: unknown;
  valueJson?: unknown;
}

const detail: Check<DetailInput> = (value): value is DetailInput =>
  anyRecord(value) && keepsRules(value, { kind: anyText, displayValue: anyText });

const anything: Check = (_value): _value is unknown => true;

export const MEMORY_FIELDS = {
  memoryPreview: { id: argumentId },
  memoryPush: { id: argumentId, messageIds: listOf(digest, 1, 20), confirm: oneOf(true) },
};

const memory = <Row extends Fields>(row: Row) => closed("Invalid owner-private memory request", row);

const RULES = {
  aiConsentStatus: consent({}),
  aiConsentGrant: consent({ confirm: oneOf(true) }),
  aiConsentRevoke: consent({ confirm: oneOf(true) }),

  memoryPreview: memory(MEMORY_FIELDS.memoryPreview),
  memoryPush: memory(MEMORY_FIELDS.memoryPush),

  clientConversationCatalog: client({}),
  clientConversationPreview: client({ conversationId: anyText }),
  clientConversationAttach: client({
    conversationId: anyText,
    partnerId: anyText,
    confirmShare: oneOf(true),
  }),
  clientConversationDetach: client({ shareId: anyText, confirmRemove: oneOf(true) }),
  clientConversationSync: client({}),

  privateMailboxes: closed("Invalid private mail request", {}),
  privateDraftFind: inMailbox("Invalid draft lookup", {
    mailboxId: hostedToken,
    parentMessageId: hostedToken,
  }),
  privateDraftSave: inMailbox(
    "Invalid private draft",
    { ...reply, draftId: absent, expectedRevision: absent },
    { ...reply, draftId: hostedToken, expectedRevision: digest },
  ),

  cloudSourceSetup: {
    rows: [{ source: oneOf("messages", "calls", "whatsapp", "voice_memos") }],
    refusal: "Invalid setup source",
    strangers: "Invalid setup request",
  },
  cloudLinkShow: localPerson({}),
  cloudLinkRemove: localPerson({}),
  cloudLinkConfirm: localPerson({ cloudPersonId: hostedToken }),
  cloudPeople: { rows: [{ q: optional(textUpTo(200)) }], refusal: "Invalid query" },
  cloudPersonCreate: { rows: [{ name: filledText(200) }], refusal: "Invalid name" },
  cloudPerson: cloudPerson("", {}),
  cloudPhoto: cloudPerson("", {}),
  cloudPhotoRemove: cloudPerson("", {}),
  cloudPhotoUpload: cloudPerson("", {}),
  cloudPointAdd: cloudPerson("Invalid contact point", { point: contactPoint }),
  cloudPointRetire: cloudPerson("Invalid contact point", { pointId: hostedToken }),
  cloudPointPatch: cloudPerson("Invalid contact point change", {
    pointId: hostedToken,
    labels: listOf(filledText(80), 0, 8),
  }),
  cloudDetailAdd: cloudPerson("Invalid detail", { detail }),
  cloudDetailRetire: cloudPerson("Invalid detail", { detailId: hostedToken }),
  cloudDetailPatch: cloudPerson("Invalid detail change", {
    detailId: hostedToken,
    displayValue: textUpTo(1_000),
    valueJson: anyRecord,
    label: anything,
  }),

  pickDocument: closed("Invalid comms request", {}),
} satisfies Record<string, Rule>;

export type AccountKind = keyof typeof RULES;
export type AccountRequest<Kind extends AccountKind = AccountKind> = {
  [Each in Kind]: { kind: Each } & Accepted<(typeof RULES)[Each]["rows"][number]>;
}[Kind];

/** A kind that no rule knows is refused in the words of its family. */
function unknownRule(kind: string): Rule | undefined {
  if (kind.startsWith("clientConversation"))
    return { rows: [], refusal: "Invalid client conversation request" };
  if (kind.startsWith("cloud"))
    return { ...cloudPerson("Unsupported private People operation", {}), rows: [] };
  return undefined;
}

function refusalOf(value: Record<string, unknown>, { subject, rows, refusal, strangers }: Rule) {
  if (subject && !keepsRules(value, subject.fields)) return subject.refusal;
  const fitting = rows.filter((row) =>
    presentKeys(value).every((key) => key === "kind" || Object.hasOwn(row, key)),
  );
  if (strangers !== undefined && fitting.length === 0) return strangers;
  return (strangers === undefined ? rows : fitting).some((row) => keepsRules(value, row))
    ? undefined
    : refusal;
}

/** The request when it is one of these; undefined when it is another. Fails with words for the user. */
export function accountRequest(value: Record<string, unknown>): AccountRequest | undefined {
  const kind = isString(value.kind) ? value.kind : "";
  const rule = Object.hasOwn(RULES, kind) ? RULES[kind as AccountKind] : unknownRule(kind);
  if (!rule) return undefined;
  const refusal = refusalOf(value, rule);
  if (refusal !== undefined) throw new Error(refusal);
  return value as AccountRequest;
}
