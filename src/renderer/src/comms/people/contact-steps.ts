import { contactPointKey } from "@shared/comms/contact-points";
import { addOnce, forgetWish } from "../add-once";
import type { requestComms } from "../request";
import {
  addedDetailReply,
  addedPointReply,
  type CloudContactDetail,
  type CloudContactPoint,
  type CloudPerson,
  cloudPersonReply,
} from "./cloud-person";
import { type ContactCandidate, candidatesReply } from "./person";

// Changes of a private cloud contact that take several requests. Each step is confirmed before the next relies on it;
// they fail when one of them does.

type Request = typeof requestComms;

const POINT_KINDS = ["email", "phone", "impp"] as const;
type PointKind = (typeof POINT_KINDS)[number];

interface NewPoint {
  kind: PointKind;
  value: string;
  labels?: string[];
}

/** Whether it is an address or a number, and not some other detail. */
export const isPointKind = (kind: string): kind is PointKind => POINT_KINDS.some((each) => each === kind);

export async function readCloudPerson(request: Request, id: string): Promise<CloudPerson> {
  const { person, ...rest } = cloudPersonReply.parse(await request({ kind: "cloudPerson", id })).data;
  return { ...person, ...rest };
}

const isSameText = (one: string, other: string) => one.trim().toLowerCase() === other.trim().toLowerCase();

const isSamePoint = (one: NewPoint | CloudContactPoint, other: NewPoint | CloudContactPoint) =>
  one.kind === other.kind &&
  (contactPointKey(one) ?? one.value.trim()) === (contactPointKey(other) ?? other.value.trim()) &&
  isSameText(String(one.labels ?? ""), String(other.labels ?? ""));

/** The id of the new point. `known` are those that the contact has, as they were last read. */
export async function addPoint(
  request: Request,
  id: string,
  point: NewPoint,
  known?: CloudContactPoint[],
): Promise<string> {
  const wish = JSON.stringify([id, point]);
  const added = await addOnce({
    wish,
    known,
    read: async () => (await readCloudPerson(request, id)).points,
    isIt: (each) => isSamePoint(each, point),
    send: async () => addedPointReply.parse(await request({ kind: "cloudPointAdd", id, point })).data.point,
  });
  forgetWish(wish);
  return added.id;
}

export type NewDetail = Pick<CloudContactDetail, "kind" | "label" | "displayValue">;

export async function addDetail(
  request: Request,
  id: string,
  detail: NewDetail,
  known?: CloudContactDetail[],
): Promise<void> {
  const { kind, label, displayValue } = detail;
  const wish = JSON.stringify([id, detail]);
  await addOnce({
    wish,
    known,
    read: async () => (await readCloudPerson(request, id)).details,
    isIt: (each) =>
      each.kind === kind && isSameText(each.label, label) && each.displayValue.trim() === displayValue.trim(),
    async send() {
      const sent = { ...detail, valueJson: { value: displayValue } };
      return addedDetailReply.parse(await request({ kind: "cloudDetailAdd", id, detail: sent })).data.detail;
    },
  });
  forgetWish(wish);
}

async function confirmPoint(request: Request, cloudId: string, isIt: (point: CloudContactPoint) => boolean) {
  const { points } = await readCloudPerson(request, cloudId);
  if (!points.some(isIt)) throw new Error("The contact point was not saved as expected.");
}

/** The old point goes only once the new one is known to stand, so the worst end is to have both. */
export async function replacePoint(
  request: Request,
  cloudId: string,
  old: CloudContactPoint,
  { kind, value, labels }: NewPoint,
  known?: CloudContactPoint[],
): Promise<void> {
  const id = await addPoint(request, cloudId, { kind, value, labels }, known);
  if (!id || id === old.id) throw new Error("No new contact point was made.");
  await confirmPoint(
    request,
    cloudId,
    (point) =>
      point.id === id && point.kind === kind && point.value === value && point.verification !== "verified",
  );
  await request({ kind: "cloudPointRetire", id: cloudId, pointId: old.id });
}

interface Acceptance {
  personId: string;
  cloudId: string;
  /** The points that the cloud contact has. */
  points: CloudContactPoint[];
  candidate: ContactCandidate;
}

/** Saves an address that was seen in mails with the cloud contact, then settles the candidate. */
export async function acceptCandidate(
  request: Request,
  { personId, cloudId, points, candidate }: Acceptance,
): Promise<void> {
  const address = candidate.value.toLowerCase();
  const isAddress = (point: CloudContactPoint) =>
    point.kind === "email" && point.value.toLowerCase() === address;
  const known = points.find(isAddress)?.id;
  const pointId = known ?? (await addPoint(request, cloudId, { kind: "email", value: address }, points));
  // The directory may have taken it for a point that was there before.
  const isNew = pointId !== "" && !points.some(({ id }) => id === pointId);

  async function withdraw() {
    if (isNew) await request({ kind: "cloudPointRetire", id: cloudId, pointId }).catch(() => {});
  }

  try {
    await confirmPoint(request, cloudId, (point) => point.id === pointId && isAddress(point));
  } catch (error) {
    await withdraw();
    throw error;
  }
  const review = {
    id: personId,
    candidateId: candidate.id,
    decision: "accept",
    cloudPointId: pointId,
  } as const;
  try {
    await request({ kind: "personContactReview", ...review });
  } catch (error) {
    // The answer may have come too late for a decision that was written. While that can't be told, the address stays.
    const state = await readReviewState(request, personId, candidate.id);
    const isRefused = state === "pending" || state.startsWith("reject");
    if (isRefused) await withdraw();
    if (isRefused || !state) throw error;
  }
}

/** Empty when the candidate is no longer listed. */
async function readReviewState(request: Request, id: string, candidateId: string): Promise<string> {
  const reply = await request({ kind: "personContactCandidates", id, candidateId });
  const { items } = candidatesReply.parse(reply);
  return items.find((each) => each.id === candidateId)?.review_state ?? "";
}
