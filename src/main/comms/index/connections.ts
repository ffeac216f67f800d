/*
 * Judges from the index's checkpoints how each expected source is doing and which recovery to
 * offer. For each source the error is settled first, then sorted into a kind of failure; access,
 * coverage and recovery all follow from that kind and from whether the source was checked at all.
 * The classification service is added as a last item with rules of its own. A source without a
 * checkpoint is still listed, as not connected unless an error is noted for it.
 */
import type { Checkpoint, CommsIndexStatus } from "./index-status";
import { readZivAvailability } from "./ziv-availability";

interface ExpectedSource {
  id: string;
  name: string;
  channel: string;
  capabilities: string[];
}

const READ = ["read"];

const EXPECTED: ExpectedSource[] = [
  { id: "gmail:personal", name: "Personal Gmail", channel: "email", capabilities: READ },
  { id: "gmail:work", name: "Work Gmail", channel: "email", capabilities: READ },
  { id: "gmail:family", name: "Family Gmail", channel: "email", capabilities: READ },
  { id: "messages:local", name: "Messages, SMS & RCS", channel: "messages", capabilities: READ },
  { id: "whatsapp:wacli", name: "WhatsApp", channel: "whatsapp", capabilities: READ },
  { id: "calls:apple", name: "Apple call history", channel: "calls", capabilities: READ },
  { id: "calls:whatsapp", name: "WhatsApp call history", channel: "calls", capabilities: READ },
  {
    id: "voice_memos:local",
    name: "Voice Memos",
    channel: "voice_memos",
    capabilities: ["read", "transcribe"],
  },
];

/**
 * Fifteen minutes; a check exactly that old still counts as fresh.
 */
const FRESH_MS = 15 * 60_000;
/** The recordings were reached; something failed with one of them. */
const PROCESSING_ERRORS = ["transcript_empty", "call_cap", "ziv_failed", "audio_unavailable"];
const LOCAL_ACCESS_ERRORS = ["database_unavailable", "permission_denied", "source_schema_error"];
/**
 * Channels for which a local access error leads to the advice to check permissions.
 */
const ON_THIS_MACHINE = ["messages", "calls", "voice_memos"];

type Failure = "local_access" | "authentication" | "processing" | "source";

const textOf = (value: unknown): string => String(value ?? "");

/** The separate note of a failure, which counts until the source was read again. */
function notedError(checkpoints: CommsIndexStatus["checkpoints"], source: ExpectedSource, checkedAt: string) {
  const noteOf = (name: string): Checkpoint => checkpoints[`source_error:${name}`] ?? {};
  // Notes on recordings are filed under the channel's name, not under the source id
  // "voice_memos:local".
  let note = noteOf(source.channel === "voice_memos" ? "voice_memos" : source.id);
  const sync = noteOf("whatsapp_sync");
  // A failed sync replaces the source's own note when it is the later one.
  if (source.channel === "whatsapp" && sync.code && textOf(sync.checked_at) > textOf(note.checked_at))
    note = sync;
  // Times are compared as text, which needs them all in one sortable format. A note from 10:05
  // counts against a check at 10:00 but not against one at 10:10. For a source without a check,
  // checkedAt is "" and the note counts.
  return textOf(note.checked_at) >= checkedAt ? note.code : null;
}

/**
 * The order matters: local access is tested before the pattern, and processing errors count as
 * such for recordings alone. "token_expired" gives "authentication", and a code that nothing
 * matches gives "source".
 */
function failureKind(error: string, channel: string): Failure | null {
  if (!error) return null;
  if (LOCAL_ACCESS_ERRORS.includes(error)) return "local_access";
  if (channel === "voice_memos" && PROCESSING_ERRORS.includes(error)) return "processing";
  return /expired|auth|grant|revoked/i.test(error) ? "authentication" : "source";
}

function accessOf(failure: Failure | null, isChecked: boolean) {
  if (failure === "authentication") return "reconnect_required";
  // A recording that failed to process doesn't make its source unreachable, provided the source
  // has been checked.
  if (failure && !(failure === "processing" && isChecked)) return "error";
  return isChecked ? "connected" : "not_connected";
}

function coverageOf(failure: Failure | null, complete: boolean, isChecked: boolean) {
  // Failure goes before the complete flag, so a checkpoint marked complete still shows as failed
  // or partial.
  if (failure) return failure === "processing" ? "partial" : "failed";
  if (complete) return "complete";
  return isChecked ? "partial" : "unknown";
}

/**
 * "permission_denied" for calls asks for a look at the permissions; the same code for an email
 * source ends in "refresh".
 */
function recoveryOf(failure: Failure | null, channel: string, access: string) {
  if (failure === "local_access" && ON_THIS_MACHINE.includes(channel)) return "check_permissions";
  return channel === "whatsapp" && access !== "connected" ? "connect_whatsapp" : "refresh";
}

function sourceHealth(source: ExpectedSource, checkpoints: CommsIndexStatus["checkpoints"], now: Date) {
  const { id, name, channel, capabilities } = source;
  const checkpoint = checkpoints[id] ?? {};
  const checkedAt = textOf(checkpoint.checked_at);
  // The checkpoint's own code wins; the separate note is consulted when there is none.
  const error = checkpoint.code || notedError(checkpoints, source, checkedAt) || null;
  // Date.parse gives NaN for missing or unreadable text, and that is how a source counts as
  // unchecked.
  const age = now.getTime() - Date.parse(checkedAt);
  const isChecked = !Number.isNaN(age);
  const failure = failureKind(textOf(error), channel);
  const access = accessOf(failure, isChecked);
  // Without a recorded success, the last check stands in for it, unless the checkpoint itself
  // carries an error code.
  return {
    id,
    name,
    channel,
    access,
    freshness: isChecked ? (age > FRESH_MS ? "stale" : "fresh") : "never",
    coverage: coverageOf(failure, checkpoint.complete === true, isChecked),
    checked_at: checkpoint.checked_at ?? null,
    last_successful_refresh:
      checkpoint.last_successful_at ?? (checkpoint.code ? null : (checkpoint.checked_at ?? null)),
    coverage_note: checkpoint.coverage ?? null,
    error_code: error,
    failure_kind: failure,
    capabilities,
    recovery: recoveryOf(failure, channel, access),
  };
}

/**
 * Access tells whether the configuration was found in order, hence "configured" and not
 * "connected".
 */
function zivHealth({ checkpoints }: CommsIndexStatus) {
  const ziv = readZivAvailability();
  return {
    id: "ziv",
    name: "Ziv classification",
    channel: "ziv",
    access: ziv.status === "ok" ? "configured" : "error",
    freshness: "unverified",
    coverage: "unknown",
    checked_at: checkpoints["ziv:usage"]?.last_run ?? null,
    coverage_note:
      "Configuration only; availability is verified during classification. Refresh does not invoke Ziv.",
    error_code: ziv.status === "ok" ? null : ziv.code,
    capabilities: ["classify"],
    recovery: "doctor",
  };
}

/** How each source of messages is doing, and what would help it. */
export function readConnections(status: CommsIndexStatus, now = new Date()) {
  const items = [
    ...EXPECTED.map((source) => sourceHealth(source, status.checkpoints, now)),
    zivHealth(status),
  ];
  // "configured" and "reconnect_required" belong to none of the three counts, so these need not
  // add up to the number of items.
  const count = (access: string) => items.filter((item) => item.access === access).length;
  return {
    schema_version: 2 as const,
    operation: "connection_health",
    items,
    summary: {
      connected: count("connected"),
      not_connected: count("not_connected"),
      error: count("error"),
    },
    pending_classification: status.unclassified,
  };
}
