import { whatsAppNumber, wholeNumber } from "@shared/comms/contact-points";
import { isPointKind } from "./contact-steps";
import type { LocalIdentity } from "./person";
import type { ProfileState } from "./profile-state";

/** What the identities of a person give a contact: addresses to write to, and numbers that can be called from anywhere. */
export function identityPoints({ identities, handles }: Pick<ProfileState, "identities" | "handles">) {
  const phones = identities.map(({ value }) => whatsAppNumber(value)).filter(Boolean);
  const points = identities.flatMap((identity): LocalIdentity[] => {
    const { kind, value } = identity;
    const ofWhatsApp = kind === "whatsapp" && whatsAppNumber(value);
    if (ofWhatsApp) return [{ ...identity, kind: "phone", value: ofWhatsApp }];
    if (kind === "phone") return [{ ...identity, value: wholeNumber(value, [...phones, ...handles]) }];
    return isPointKind(kind) ? [identity] : [];
  });
  const isFirst = ({ kind, value }: LocalIdentity, place: number) =>
    points.findIndex((other) => other.kind === kind && other.value === value) === place;
  return points.filter(isFirst);
}
