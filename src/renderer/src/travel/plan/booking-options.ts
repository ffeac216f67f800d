import type { Choice } from "@renderer/kit/choice";
import type { TripTiming } from "@shared/records/trip-operation-state";

type Booking = { id: string; title: string } & Partial<TripTiming>;

/** Bookings to choose from. Those that are called alike, as the transfers of a trip are, say when they take place, too. */
export const bookingOptions = (bookings: Booking[]): Choice[] =>
  bookings.map(({ id, title, date, time }) => {
    const hasNamesake = bookings.some((other) => other.id !== id && other.title === title);
    const when = [date, time].filter(Boolean).join(" ");
    return { value: id, label: hasNamesake && when ? `${title} · ${when}` : title };
  });
