/*
 * Decides how a timeline event looks: its icon, its badge tone and the text of its duration. LOOKS
 * holds the defaults by event type, and the two getters let certain statuses override them.
 */
import type { TimelineEvent } from "@renderer/store/chat/timeline-slice";
import { Activity, CircleCheck, type LucideIcon, MessageSquare, RefreshCw, Wrench } from "lucide-react";

type Tone = "tone" | "good" | "warn" | "bad";

/**
 * As a Record over the type union, it fails to compile when an event type has no entry.
 */
const LOOKS: Record<TimelineEvent["type"], { icon: LucideIcon; tone?: Tone }> = {
  system: { icon: Activity },
  assistant_message: { icon: MessageSquare, tone: "good" },
  tool_start: { icon: Wrench, tone: "warn" },
  tool_end: { icon: Wrench, tone: "warn" },
  compaction: { icon: RefreshCw, tone: "warn" },
  retry: { icon: RefreshCw, tone: "warn" },
};

export function getEventIcon({ type, status }: TimelineEvent): LucideIcon {
  return type === "system" && status === "success" ? CircleCheck : LOOKS[type].icon;
}

export function getEventColor({ type, status }: TimelineEvent): Tone | undefined {
  // Error and running win over the type: a tool_end with an error is "bad", not "warn".
  if (status === "error") return "bad";
  return status === "running" ? "tone" : LOOKS[type].tone;
}

/** "850ms", "12.3s", "2m 5s" */
export function formatDuration(ms: number): string {
  if (ms < 1000) return `${ms}ms`;
  if (ms < 60_000) return `${(ms / 1000).toFixed(1)}s`;
  // Both parts are rounded down, so 119_999 gives "1m 59s" and the seconds never reach 60.
  return `${Math.floor(ms / 60_000)}m ${Math.floor((ms % 60_000) / 1000)}s`;
}
