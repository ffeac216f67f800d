import type { AccountRequest } from "@shared/comms/account-requests";
import { type Row, rows } from "../replies";

const CALLS = "calls:";
const PROBED_AS: Record<string, string> = { "messages:local": "messages", "whatsapp:wacli": "whatsapp" };

/** What the check of this computer found out about a source; most are not on it. */
export function probeOf(sourceId: string, probe: Row): Row | undefined {
  if (sourceId.startsWith(CALLS))
    return rows(probe.call_sources).find(({ source }) => source === sourceId.slice(CALLS.length));
  const channel = Object.hasOwn(PROBED_AS, sourceId) && PROBED_AS[sourceId];
  return channel ? rows(probe.sources).find((source) => source.channel === channel) : undefined;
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
