import { PHONE_MESSAGE_CHANNELS } from "@shared/comms/contact-points";
import type { CloudPerson, ContactField } from "./cloud-person";
import type { Activity, ActivityDay, ContactCandidate, PersonFeed } from "./person";
import type { ProfileState } from "./profile-state";

/** Whether a source has failed that this person's history comes from. */
export function hasCoverageGap({ coverage, days }: Activity, feeds: PersonFeed[]): boolean {
  const hasFeed = (...channels: string[]) => feeds.some(({ channel }) => channels.includes(channel));
  const isBusyOn = (...channels: string[]) =>
    days.some((day) => channels.some((channel) => (day.channels[channel] ?? 0) > 0));
  return coverage.some(
    ({ source, error }) =>
      error &&
      ((source.includes("gmail:") &&
        feeds.some(({ channel, account }) => channel === "email" && source.endsWith(`:${account}`))) ||
        (source.includes("messages:") && hasFeed(...PHONE_MESSAGE_CHANNELS)) ||
        (source.includes("whatsapp:") && hasFeed("whatsapp")) ||
        (source.includes("calls:") && isBusyOn("phone", "whatsapp_call")) ||
        (source.includes("voice_memos:") && isBusyOn("voice_memo"))),
  );
}

interface ChannelLane {
  channel: string;
  count: number;
  /** For each hour of the day. */
  hours: { count: number; strength: number }[];
}

const EMPTY_STRENGTH = 0.1;
const LEAST_STRENGTH = 0.3;

/** When the person was active on each channel of a day. The busiest hour of a channel is the strongest. */
export function channelLanes(day: ActivityDay): ChannelLane[] {
  return Object.entries(day.confirmed_channel_hours).map(([channel, byHour]) => {
    const most = Math.max(1, ...Object.values(byHour));
    const hours = Array.from({ length: 24 }, (_, hour) => {
      const count = byHour[String(hour).padStart(2, "0")] ?? 0;
      return { count, strength: count > 0 ? Math.max(LEAST_STRENGTH, count / most) : EMPTY_STRENGTH };
    });
    return { channel, count: day.confirmed_channels[channel] ?? 0, hours };
  });
}

/** What the activity can be narrowed to. What it is narrowed to now stays a choice, also while the feeds load. */
export function filterChoices({ feeds, channel, feed }: Pick<ProfileState, "feeds" | "channel" | "feed">) {
  const channels = [...feeds.items.map((each) => each.channel), channel].filter(Boolean);
  const isListed = !feed || feeds.items.some(({ id }) => id === feed.id);
  return { channels: [...new Set(channels)], feeds: isListed ? feeds.items : [...feeds.items, feed] };
}

const GROUP_OF: Record<string, "emails" | "phones"> = { email: "emails", phone: "phones" };
const GROUPS = ["emails", "phones", "otherDetails"] as const;

export function contactGroups({ points, details }: Pick<CloudPerson, "points" | "details">) {
  const fields: ContactField[] = [...points, ...details];
  return GROUPS.map((name) => ({
    name,
    fields: fields.filter(({ kind }) => (GROUP_OF[kind] ?? "otherDetails") === name),
  })).filter((group) => group.fields.length > 0);
}

/** The addresses to decide about: seen in the person's own mails, or only beside the same name. */
export function pendingCandidates(candidates: ContactCandidate[]) {
  const pending = candidates.filter(({ review_state }) => review_state === "pending");
  return {
    supported: pending.filter(({ confidence }) => confidence === "associated"),
    nameOnly: pending.filter(({ confidence }) => confidence !== "associated"),
  };
}
