import { isWhatsAppGroup, onlyDigits } from "@shared/comms/contact-points";

export interface Contact {
  kind: "email" | "phone" | "whatsapp";
  value: string;
}

export interface Sent {
  channel: string;
  chat_id: string | null;
  sender: string | null;
}

const PHONE_LENGTH = 10;

const emailContact = (address: string): Contact | null =>
  address.includes("@") ? { kind: "email", value: address.toLowerCase() } : null;

/** What stands in the first angle brackets, or else the whole sender. */
export const senderAddress = (sender: string): string => (/<([^<>]*)>/.exec(sender)?.[1] ?? sender).trim();

/** The last ten digits of a number of ten, or of eleven with the country code 1. */
export function northAmericanNumber(handle: string): string | null {
  const digits = onlyDigits(handle);
  const isNumber = digits.length === PHONE_LENGTH || (digits.length === 11 && digits.startsWith("1"));
  return isNumber ? digits.slice(-PHONE_LENGTH) : null;
}

/** The last ten digits of a text that has so many. */
export function phoneContact(text: string): Contact | null {
  const digits = onlyDigits(text);
  return digits.length >= PHONE_LENGTH ? { kind: "phone", value: digits.slice(-PHONE_LENGTH) } : null;
}

export const whatsAppChat = (chatId: string | null): string =>
  (chatId ?? "").replace(/^whatsapp:/, "").toLowerCase();

/** By which address a message's sender is known among the people. */
export function identityKey({ channel, chat_id, sender }: Sent): Contact | null {
  const from = (sender ?? "").trim();
  if (channel === "email") return emailContact(senderAddress(from));
  if (channel === "whatsapp") {
    const value = from.includes("@") ? from.toLowerCase() : whatsAppChat(chat_id);
    return value.includes("@") && !isWhatsAppGroup(value) ? { kind: "whatsapp", value } : null;
  }
  if (channel === "imessage" && from.includes("@")) return emailContact(senderAddress(from));
  return phoneContact(from);
}

export const contactKey = ({ kind, value }: { kind: string; value: string }): string => `${kind} ${value}`;
