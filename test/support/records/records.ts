/*
 * Holds the workspace, digest and references that the other record fixtures share, so that records
 * built in different places belong together.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolRecord } from "@shared/records/zol-record";

/** The workspace that the records of tests belong to. */
export const RECORD_WORKSPACE = { authorityId: "z", workspaceId: "harbour" };

/**
 * 64 hexadecimal digits, the same 16 four times.
 */
export const DIGEST = "0123456789abcdef".repeat(4);

export function recordReference(entity: string, recordId: string): ZolReference {
  return { authority: "zol", ...RECORD_WORKSPACE, entity, recordId };
}

/** A trip of a client, as the service answers it. */
export function tripRecord(fields: Partial<ZolRecord> = {}): ZolRecord {
  // Overrides replace a member whole: passing values with only a status drops start_date and
  // route_summary.
  return {
    reference: recordReference("trip", "trip-1"),
    title: "trip-1 · Lisbon",
    revision: DIGEST,
    values: { status: "booked", start_date: "2026-03-14", route_summary: "Lisbon and Porto" },
    references: {
      client_id: { reference: recordReference("client", "client-1"), title: "Okafor" },
      destination_id: { reference: recordReference("place", "lisbon"), title: "Lisbon" },
    },
    archived: false,
    ...fields,
  };
}
