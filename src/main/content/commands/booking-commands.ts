/*
 * Adds or replaces a booking in the working state of an edit, with all refusals before the first
 * change.
 */
import { randomUUID } from "node:crypto";
import { refuseUnless } from "@main/content/content-error";
import { MAX_BOOKINGS } from "@main/content/store/limits";
import type { CommandOf } from "@shared/content/content-command";
import type { Edit } from "./edit";

export function saveBooking({ state }: Edit, command: CommandOf<"save-booking">): void {
  refuseUnless(state.starter === "travel", "invalid");
  // For a new booking the index is -1, which leaves `current` undefined.
  const index = state.bookings.findIndex(({ id }) => id === command.id);
  const current = state.bookings[index];
  refuseUnless(command.id === null || current, "missing");
  const revision = current?.revision ?? 0;
  // A new booking must expect revision 0 and gets 1; a change that expects 3 makes 4.
  refuseUnless(revision === command.expectedRevision, "conflict");
  // A full list still lets existing bookings change.
  refuseUnless(current || state.bookings.length < MAX_BOOKINGS, "limit");
  const { name, date, status } = command;
  const booking = {
    id: current?.id ?? randomUUID(),
    revision: revision + 1,
    name: name.trim(),
    date,
    status,
  };
  if (current) state.bookings[index] = booking;
  else state.bookings.push(booking);
}
