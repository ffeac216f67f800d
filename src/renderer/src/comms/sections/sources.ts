import type { AccountRequest } from "@shared/comms/account-requests";
import type { Probe } from "./section-replies";

const CALLS = "calls:";
const PROBED_AS: Record<string, string> = { "messages:local": "messages", "whatsapp:wacli": "whatsapp" };

/** What the check of this computer found out about a source; most are not on it. */
export function probeOf(sourceId: string, probe: Probe | null) {
  if (sourceId.startsWith(CALLS))
    return probe?.call_sources.find(({ source }) => source === sourceId.slice(CALLS.length));
  const channel = Object.hasOwn(PROBED_AS, sourceId) && PROBED_AS[sourceId];
  return channel ? probe?.sources.find((source) => source.channel === channel) : undefined;
}

/** Whose settings or application the system can open. */
export function setupOf(channel: string): AccountRequest<"cloudSourceSetup">["source"] | undefined {
  switch (channel) {
    case "messages":
    case "calls":
    case "whatsapp":
    case "voice_memos":
      return channel;
    default:
      return undefined;
  }
}
