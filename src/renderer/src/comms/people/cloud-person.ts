import type * as z from "zod/mini";
import { filledTexts, flag, list, record, text } from "../reply-parts";

// What the hosted service replies about the user's private cloud contacts.

const field = {
  id: text,
  kind: text,
  verification: text,
  /** Empty when the owner entered it. */
  sourceProvider: text,
  sourceObservedAt: text,
  updatedAt: text,
  createdAt: text,
};

/** An address or a number. */
const contactPoint = record({ ...field, value: text, labels: filledTexts });
export type CloudContactPoint = z.infer<typeof contactPoint>;

/** Whatever else is known. */
const detail = record({ ...field, label: text, displayValue: text });
export type CloudContactDetail = z.infer<typeof detail>;
export type ContactField = CloudContactPoint | CloudContactDetail;

/** A contact of whom only the name is known. */
const namesake = record({ id: text, name: text });
export type Namesake = z.infer<typeof namesake>;

export const cloudPersonReply = record({
  data: record({
    person: namesake,
    points: list(contactPoint),
    details: list(detail),
    photoAvailable: flag,
  }),
});
export type CloudPerson = Namesake & Omit<z.infer<typeof cloudPersonReply>["data"], "person">;

export const cloudPeopleReply = record({ data: record({ people: list(namesake) }) });
export const createdPersonReply = record({ data: record({ person: namesake }) });
export const addedPointReply = record({ data: record({ point: record({ id: text }) }) });
export const addedDetailReply = record({ data: record({ detail: record({ id: text }) }) });

/** A picture in the WebP format. */
export const cloudPhotoReply = record({ base64: text });

/** Which of the contacts the user has linked to a person of the local index. */
export const cloudLinkReply = record({ link: record({ cloud_person_id: text }) });
