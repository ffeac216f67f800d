import type { CommsEnvelope, CommsRequest } from "@shared/comms/comms-request";
import { recordOf as row, stringOrEmpty as str } from "@shared/util/loose";

/** A record of a reply. Its fields are never trusted: whatever has another shape reads as empty. */
export type Row = Record<string, unknown>;

// Short names, since hardly a line here goes without them.
export { row, str };

/** Stands for a reply that hasn't come: what is empty in it isn't known to be empty. */
export const UNREAD: Row = {};

export function rows(value: unknown): Row[] {
  return Array.isArray(value) ? value.map(row) : [];
}

/** Only a real number counts. */
export function count(value: unknown): number {
  return typeof value === "number" && Number.isFinite(value) ? value : 0;
}

/** A number that came as text counts too. */
export function numeric(value: unknown): number {
  return count(Number(value));
}

/** The first of these that is a text with something in it. */
export function firstText(...values: unknown[]): string {
  return values.map(str).find(Boolean) ?? "";
}

/** One function for the life of the page: what receives it reloads whenever it changes. */
export function requestComms(request: CommsRequest): Promise<CommsEnvelope> {
  return oruDesktop.comms.request(request);
}
