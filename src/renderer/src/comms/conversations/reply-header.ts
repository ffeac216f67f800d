import { MAX_MAIL_HEADER, MAX_RECIPIENTS, MAX_SUBJECT } from "@shared/comms/limits";
import type { Mail } from "./message";

/** An address or any other word: a long one without an "@" would else be read once for each of its letters. */
const WORD =
  /[\p{L}\p{M}\p{N}.!#$%&'*+/=?^_`{|}~-]+(?:@[\p{L}\p{M}\p{N}.-]+\.(?:xn--[a-z0-9-]+|[\p{L}\p{M}]{2,})'?)?/giu;
const QUOTES_AROUND = /^'(?=.*'$)|'$/g;
const QUOTED_NAME = /"[^"]*"(?=\s*<)/g;
const END_OF_RECIPIENT = /[,;]|(?<=>)/;

export interface ReplyHeader {
  /** The owner's own address. */
  account: string;
  to: string[];
  cc: string[];
  subject: string;
}

/** Without their names: in "ada@old.test <ada@example.test>", the name is an address where nobody may read mail. */
const withoutNames = (header: string): string =>
  header
    .replace(QUOTED_NAME, "")
    .split(END_OF_RECIPIENT)
    .map((recipient) => recipient.split("<").findLast((part) => part.includes("@")))
    .join(" ");

/** Every address once, in lower case. */
export function addresses(header: string): string[] {
  const found = withoutNames(header)
    .match(WORD)
    ?.filter((word) => word.includes("@"));
  return [...new Set(found?.map((address) => address.replace(QUOTES_AROUND, "").toLowerCase()))];
}

/**
 * Whom a reply to this mail goes to, and under which subject. One of the owner's own goes on to those it was for. `ownSenders`
 * are the headers of what the owner has sent: an account may have several addresses to send from.
 */
export function replyHeader(email: Mail, ownSenders: string[] = []): ReplyHeader {
  const account = email.account_address.toLowerCase();
  const own = [account, ...addresses(ownSenders.join(", "))];
  const othersIn = (header: string) => addresses(header).filter((address) => !own.includes(address));
  const senders = othersIn(email.reply_to || email.from);
  const others = othersIn(`${email.to}, ${email.cc}`);
  const to = senders.length > 0 ? senders : others.slice(0, 1);
  const { subject } = email;
  return {
    account,
    to,
    cc: others.filter((address) => !to.includes(address)),
    subject: /^re:/i.test(subject) ? subject : `Re: ${subject}`,
  };
}

/** What the mailbox would refuse for certain, before anything is sent, and what would leave recipients out. */
export function headerProblem(
  email: Mail,
  { to, cc, subject }: ReplyHeader,
): "recipients" | "subject" | null {
  const isCutOff = [email.reply_to, email.to, email.cc].some(({ length }) => length >= MAX_MAIL_HEADER);
  if (isCutOff || to.length > MAX_RECIPIENTS || cc.length > MAX_RECIPIENTS) return "recipients";
  return subject.length > MAX_SUBJECT ? "subject" : null;
}
