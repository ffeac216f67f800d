/*
 * Keeps a capped list of chat events in the store, with new entries appended at the end. Callers
 * hand over an entry without id or time, which are filled in here before the slice stores it.
 * Closing a running entry is separate: it works on a list passed in and returns the result, so the
 * caller has to store it.
 */
import { generateId } from "@renderer/transcript/message-id";
import type { Store } from "../store";

const MAX_TIMELINE_EVENTS = 500;

export interface TimelineEvent {
  id: string;
  type: "system" | "assistant_message" | "tool_start" | "tool_end" | "compaction" | "retry";
  kind?: "agent-run";
  timestamp: number;
  title: string;
  detail?: string;
  status: "running" | "success" | "error";
  metadata?: { toolCallId: string };
  /** Set when a running entry is closed. */
  duration?: number;
}

export interface TimelineSlice {
  timelineEvents: TimelineEvent[];

  addTimelineEvent(event: TimelineEvent): void;
  clearTimeline(): void;
}

export const createTimelineSlice = ({ get, set }: Store): TimelineSlice => ({
  timelineEvents: [],

  // Past the cap the oldest entries drop out: adding to 500 leaves the last 499 and the new one.
  addTimelineEvent: (event) =>
    set({ timelineEvents: [...get().timelineEvents, event].slice(-MAX_TIMELINE_EVENTS) }),
  clearTimeline: () => set({ timelineEvents: [] }),
});

export function addToTimeline({ get }: Store, entry: Omit<TimelineEvent, "id" | "timestamp">): void {
  get().addTimelineEvent({ id: generateId(), timestamp: Date.now(), ...entry });
}

/**
 * Searches from the end, so of two running entries that match, the later one is closed. Without a
 * match the index is -1, the lookup gives undefined and the same array comes back.
 */
export function closeMostRecentRunning(
  entries: TimelineEvent[],
  matches: (entry: TimelineEvent) => boolean,
  status: TimelineEvent["status"],
): TimelineEvent[] {
  const index = entries.findLastIndex((entry) => entry.status === "running" && matches(entry));
  const entry = entries[index];
  if (!entry) return entries;
  const elapsed = Date.now() - entry.timestamp;
  // Negative when the clock was set back meanwhile.
  return entries.with(index, { ...entry, status, duration: elapsed < 0 ? undefined : elapsed });
}
