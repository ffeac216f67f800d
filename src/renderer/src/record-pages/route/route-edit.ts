import type { FieldTexts } from "@renderer/records/operations/use-basis";
import { withNewer } from "@renderer/util/with-newer";
import type { RouteLegRow } from "@shared/records/trip-creation";
import type { TripSetupState } from "@shared/records/trip-operation-state";

type Leg = TripSetupState["legs"][number];

const textOf = (value: unknown) => (value === undefined || value === null ? "" : String(value));

export const routeRows = ({ legs }: Pick<TripSetupState, "legs">): RouteLegRow[] =>
  legs.map(({ reference, values }) => ({
    key: reference.recordId,
    destinationId: textOf(values.destination_id),
    start: textOf(values.start_date),
    end: textOf(values.end_date),
    notes: textOf(values.notes),
  }));

/** What the legs say, by their titles: when one is removed, those behind it are still the same. */
export function legTexts({ legs }: Pick<TripSetupState, "legs">): FieldTexts {
  const texts: FieldTexts = {};
  for (const { title, values } of legs) {
    const text = [values.start_date, values.end_date, values.notes].map(textOf).filter(Boolean).join(" · ");
    // A journey may come through one place twice.
    texts[title] = [texts[title], text].filter(Boolean).join("; ");
  }
  return texts;
}

const byKey = (rows: RouteLegRow[]) => new Map(rows.map((row) => [row.key, row]));

/** The edited route after somebody else's change; see `withNewer`. */
export function withNewerRoute(
  opened: RouteLegRow[],
  edited: RouteLegRow[],
  newer: RouteLegRow[],
): RouteLegRow[] {
  const [before, now] = [byKey(opened), byKey(newer)];
  return withNewer(opened, edited, newer, { longTexts: ["notes"] }).map((row) => {
    // What the user has written into a leg that was removed elsewhere stays, as a leg of its own.
    const key = before.has(row.key) && !now.has(row.key) ? crypto.randomUUID() : row.key;
    // The notes that two have begun stand in a field of one line.
    const isJoined = row.notes !== now.get(row.key)?.notes;
    return { ...row, key, notes: isJoined ? row.notes.replaceAll("\n", " · ") : row.notes };
  });
}

/** The legs that the user has taken out of the route. */
export function removedLegs({ legs }: Pick<TripSetupState, "legs">, rows: RouteLegRow[]): Leg[] {
  const kept = byKey(rows);
  return legs.filter(({ reference }) => !kept.has(reference.recordId));
}

export const WHOLE_TRIP = "all";

/** Where the entries of each removed leg go. A choice whose leg is gone itself is none. */
export function standingResolutions(
  resolutions: Record<string, string>,
  removed: Leg[],
  rows: RouteLegRow[],
): Record<string, string> {
  const choices = ["", WHOLE_TRIP, ...rows.map(({ key }) => key)];
  return Object.fromEntries(
    removed.flatMap(({ reference: { recordId } }) => {
      const choice = resolutions[recordId];
      return choice !== undefined && choices.includes(choice) ? [[recordId, choice]] : [];
    }),
  );
}
