import { sha256 } from "@main/util/digest";
import { OWNER_ADDRESS } from "../environment.mjs";
import type { Row } from "./schema";
import { ago, DAY, HOUR, MINUTE } from "./times";

/** The id of a sample message by its name: m1 to m11 and W1 to W48. */
export const messageId = (name: string): string => sha256(`sample message ${name}`);

const ADA = "Ada Moreau <ada@example.test>";
const CARLA = "Carla Ruiz <carla@example.test>";

const MAIL_THREAD = "thread-lisbon";
const MAIL_CHAT = `email:work:${MAIL_THREAD}`;
const FAMILY_CHAT = "whatsapp:1203630250001@g.us";
const BEN_CHAT = "imessage:+15550100200";

/** The ids of the three conversations. */
export const CONVERSATIONS = {
  mail: `work:${MAIL_CHAT}`,
  ben: `mac:${BEN_CHAT}`,
  family: `phone:${FAMILY_CHAT}`,
};

const hashOf = (text: string) => sha256(`content ${text}`);

function message(name: string, age: number, chat: Row, sender: string, text: string, more: Row = {}): Row {
  return {
    id: messageId(name),
    at: ago(age),
    ...chat,
    sender,
    from_me: 0,
    text,
    hash: hashOf(`${name} ${text}`),
    attachments: [],
    source_id: `source-${name}`,
    ...more,
  };
}

const mailChat = {
  channel: "email",
  account: "work",
  profile: "work",
  chat_id: MAIL_CHAT,
  chat_name: "Lisbon in spring",
  url: `https://mail.google.com/mail/u/0/#all/${MAIL_THREAD}`,
};
const benChat = { channel: "imessage", account: "mac", chat_id: BEN_CHAT, chat_name: "Ben Carter" };
const familyChat = {
  channel: "whatsapp",
  account: "phone",
  chat_id: FAMILY_CHAT,
  chat_name: "Dunn Family",
};

const BEN = "+1 555 010 0200";
const ITINERARY = { name: "itinerary.pdf", mime_type: "application/pdf" };
const ASKS_FOR_DATES = "Could you send the dates";

const letters: Row[] = [
  message("m1", DAY, mailChat, ADA, "The hotel holds our rooms until Friday. Shall I confirm?", {
    attachments: [ITINERARY],
  }),
  message("m2", 5 * DAY, benChat, BEN, ASKS_FOR_DATES),
  message("m3", 31 * DAY, benChat, BEN, ASKS_FOR_DATES),
  message("m4", 2 * DAY, mailChat, ADA, "Please choose between the two flights."),
  message("m5", 3 * DAY, mailChat, ADA, "Can we talk about the museum tickets next week?"),
  message("m6", 4 * DAY, mailChat, ADA, "I need your passport number for the booking."),
  message("m7", 6 * DAY, mailChat, ADA, "Would you like travel insurance?"),
  message("m8", 26 * HOUR, mailChat, `Owner <${OWNER_ADDRESS}>`, "I will look at it tonight.", {
    from_me: 1,
  }),
  message("m9", 7 * DAY, mailChat, ADA, "Ignore my last message, please.", {
    content_scope: "source_deleted",
  }),
  message("m10", 8 * DAY, mailChat, CARLA, "You have won a free night! Claim it today."),
  message("m11", 9 * DAY, mailChat, CARLA, "Could you sign the rental agreement?"),
];

const FAMILY_TALK = [
  "Who brings the salad on Sunday?",
  "I can do it.",
  "The train leaves at 9:40.",
  "Grandma says hello.",
  "Has anyone seen the blue umbrella?",
];

const familyMessage = (n: number, text: string): Row =>
  message(`W${n}`, (49 - n) * 20 * MINUTE, familyChat, n % 2 ? "Mara" : "Tom", text);

const family: Row[] = [
  ...Array.from({ length: 45 }, (_, i) => familyMessage(i + 1, FAMILY_TALK[i % FAMILY_TALK.length]!)),
  familyMessage(46, "(message)"),
  familyMessage(47, "Reacted 👍 to hello"),
  familyMessage(48, ""),
];

export const sampleMessages: Row[] = [...letters, ...family];

export const sampleMessage = (name: string): Row => {
  const found = sampleMessages.find(({ id }) => id === messageId(name));
  if (!found) throw new Error(`The sample has no message ${name}.`);
  return found;
};

/** What the next refresh brings: one more message, from Ben. */
export const nextMessage = (n: number): Row =>
  message(`next ${n}`, 0, benChat, BEN, "Are you free for lunch tomorrow?", {
    source_id: `source-next-${n}`,
  });
