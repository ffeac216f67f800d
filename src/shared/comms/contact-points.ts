import { isObject, isString } from "@shared/util/guards";

/** The index's names for what a phone sends as messages of its own. */
export const PHONE_MESSAGE_CHANNELS = ["imessage", "sms", "rcs"];

const PHONE_DIGITS = { min: 11, max: 15 };

export const onlyDigits = (text: string): string => text.replace(/[^0-9]/g, "");

/** Whether a WhatsApp id is that of a group, which is nobody's address. */
export const isWhatsAppGroup = (id: string): boolean => id.toLowerCase().endsWith("@g.us");

interface ContactPoint {
  kind?: unknown;
  value?: unknown;
}

/** One text for each address or number, however it was written; null for what can't be compared. */
export function contactPointKey(point: ContactPoint): string | null {
  if (!isString(point.kind) || !isString(point.value)) return null;
  const value = point.value.trim();
  if (point.kind === "email") return value.includes("@") ? `email:${value.toLowerCase()}` : null;
  if (point.kind === "impp") return value.includes(":") ? `impp:${value.toLowerCase()}` : null;
  if (point.kind !== "phone") return null;
  // "+33 (0)6 12 34 56 78": the zero is dialled only at home.
  const digits = onlyDigits(value.replace("(0)", ""));
  const full = digits.length === 10 ? `1${digits}` : digits;
  return full.length >= PHONE_DIGITS.min && full.length <= PHONE_DIGITS.max ? `phone:${full}` : null;
}

/** The index keeps so many of a phone's last digits, to compare. */
const COMPARED_DIGITS = 10;
/** Of fewer, too many people have the same. */
const MIN_HOME_DIGITS = 8;
const WITH_COUNTRY = /^[^\d+]*(?:\+|00)/;

/** The number by which WhatsApp knows somebody, with its country; empty for a group and for an id that is no number. */
export function whatsAppNumber(id: string): string {
  const digits = /^(\d+)(?::\d+)?@(?:s\.whatsapp\.net|c\.us)$/i.exec(id.trim())?.[1];
  return digits ? `+${digits}` : "";
}

/** The same for what the index and a hosted person have, of which either may lack the country. */
function comparedKey(point: ContactPoint): string | null {
  const { kind, value } = point;
  const isWhatsApp = kind === "whatsapp" && isString(value);
  const key = contactPointKey(isWhatsApp ? { kind: "phone", value: whatsAppNumber(value) } : point);
  return key?.startsWith("phone:") ? `phone:${key.slice(-COMPARED_DIGITS)}` : key;
}

/** Whether the index has this under that key. Written as at home, "06 12 34 56 78" is +33 6 12 34 56 78. */
function isKnownAs(key: string, point: ContactPoint): boolean {
  const { kind, value } = point;
  if (key === comparedKey(point)) return true;
  if (kind !== "phone" || !isString(value)) return false;
  // In Italy the zero of "+39 (0)6 6981 2345" belongs to the number.
  if (key === comparedKey({ kind, value: value.replace("(0)", "0") })) return true;
  if (WITH_COUNTRY.test(value)) return false;
  const digits = onlyDigits(value).replace(/^0/, "");
  return digits.length >= MIN_HOME_DIGITS && key.startsWith("phone:") && key.endsWith(digits);
}

/** The whole number of a phone of which the index has the last digits, if one of these texts has it. */
export function wholeNumber(lastDigits: string, texts: string[]): string {
  const numbers = texts.filter((text) => text.trim().startsWith("+")).map((text) => `+${onlyDigits(text)}`);
  const whole = numbers.find((number) => number.endsWith(lastDigits));
  return whole && whole !== `+1${lastDigits}` ? whole : lastDigits;
}

/** Whether a hosted person has an address that was verified for the local one. */
export function hasVerifiedContactOverlap(local: unknown, cloud: unknown): boolean {
  if (!Array.isArray(local) || !Array.isArray(cloud)) return false;
  const verified = local
    .filter(isObject)
    .filter(({ verified_at }) => isString(verified_at) && verified_at !== "")
    .flatMap((point) => comparedKey(point) ?? []);
  return cloud.filter(isObject).some((point) => verified.some((key) => isKnownAs(key, point)));
}
