import type { RouteLegRow } from "@shared/records/trip-creation";
import type { TripSetupState } from "@shared/records/trip-operation-state";

// Somebody else may change the route while the user edits it. Nothing of either may be lost: only what the user did
// themselves counts as their change.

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

const byKey = (rows: RouteLegRow[]) => new Map(rows.map((row) => [row.key, row]));

const FIELDS = ["destinationId", "start", "end", "notes"] as const;

/** The newer leg, with what the user has changed in it. */
function mergedLeg(opened: RouteLegRow, edited: RouteLegRow, newer: RouteLegRow): RouteLegRow {
  const changed = FIELDS.filter((field) => edited[field] !== opened[field]);
  return { ...newer, ...Object.fromEntries(changed.map((field) => [field, edited[field]])) };
}

/** Puts what only `others` have after the leg that it follows there. */
function woven(legs: RouteLegRow[], others: RouteLegRow[]): RouteLegRow[] {
  return others.reduce((route, leg, at) => {
    if (route.some(({ key }) => key === leg.key)) return route;
    const place = route.findIndex(({ key }) => key === others[at - 1]?.key) + 1;
    return route.toSpliced(place, 0, leg);
  }, legs);
}

/** `edited` is what the user made of the route that they `opened`; `newer` is what has become of that elsewhere. */
export function withNewerRoute(
  opened: RouteLegRow[],
  edited: RouteLegRow[],
  newer: RouteLegRow[],
): RouteLegRow[] {
  const [before, now] = [byKey(opened), byKey(newer)];
  const own = edited.flatMap((row) => {
    const original = before.get(row.key);
    const current = now.get(row.key);
    if (!original) return row;
    if (current) return mergedLeg(original, row, current);
    // Removed elsewhere. What the user has written into it stays, as a leg of its own.
    const isTouched = FIELDS.some((field) => row[field] !== original[field]);
    return isTouched ? { ...row, key: crypto.randomUUID() } : [];
  });
  const kept = byKey(own);
  const theirs = newer
    .filter(({ key }) => kept.has(key) || !before.has(key))
    .map((row) => kept.get(row.key) ?? row);

  const orderOf = (rows: RouteLegRow[]) =>
    rows.flatMap(({ key }) => (before.has(key) && kept.has(key) ? key : [])).join();
  return orderOf(edited) === orderOf(opened) ? woven(theirs, own) : woven(own, theirs);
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
