import { isObject, isString } from "@shared/util/guards";

/** The index's names for what a phone sends as messages of its own. */
export const PHONE_MESSAGE_CHANNELS = ["imessage", "sms", "rcs"];

const PHONE_DIGITS = { min: 11, max: 15 };

export const onlyDigits = (text: string): string => text.replace(/[^0-9]/g, "");

/** Whether a WhatsApp id is that of a group, which is nobody's address. */
export const isWhatsAppGroup = (id: string): boolean => id.toLowerCase().endsWith("@g.us");

/** One text for each address or number, however it was written; null for what can't be compared. */
export function contactPointKey(point: { kind?: unknown; value?: unknown }): string | null {
  if (!isString(point.kind) || !isString(point.value)) return null;
  const value = point.value.trim();
  if (point.kind === "email") return value.includes("@") ? `email:${value.toLowerCase()}` : null;
  if (point.kind === "impp") return value.includes(":") ? `impp:${value.toLowerCase()}` : null;
  if (point.kind !== "phone") return null;
  const digits = onlyDigits(value);
  const full = digits.length === 10 ? `1${digits}` : digits;
  return full.length >= PHONE_DIGITS.min && full.length <= PHONE_DIGITS.max ? `phone:${full}` : null;
}

/** Whether a hosted person has an address that was verified for the local one. */
export function hasVerifiedContactOverlap(local: unknown, cloud: unknown): boolean {
  if (!Array.isArray(local) || !Array.isArray(cloud)) return false;
  const verified = new Set(
    local
      .filter(isObject)
      .filter(({ verified_at }) => isString(verified_at) && verified_at !== "")
      .map(contactPointKey),
  );
  return cloud.filter(isObject).some((point) => {
    const known = contactPointKey(point);
    return known !== null && verified.has(known);
  });
}
