/**
 * Builds the sections of a workspace kind from a constant table: `operatingNavigation` picks the
 * table by kind, leaves the trips out unless `familyTravel` is set, and copies the rest in table
 * order. The accepted kinds come from the keys of `TABLES`, but the section ids only from this
 * table.
 */
const FAMILY_TABLE = [
  { id: "home", label: "Home", pages: ["home"] },
  { id: "communication", label: "Communication", pages: ["messages"] },
  { id: "money", label: "Money", pages: ["money", "investments"] },
  { id: "family", label: "Family", pages: ["people", "health"] },
  { id: "planning", label: "Planning", pages: ["week"] },
  { id: "household", label: "Home & belongings", pages: ["groceries", "properties", "media"] },
  { id: "family-trips", label: "Trips", pages: ["trips"] },
  { id: "documents", label: "Documents", pages: ["records"] },
  { id: "settings", label: "Settings", pages: ["settings"] },
] as const;

const TABLES = { family: FAMILY_TABLE };

export type OperatingSectionId = (typeof FAMILY_TABLE)[number]["id"];

/** The fixed sections of a kind of workspace. The labels are English names, not interface texts. */
interface OperatingNavigation {
  version: "workspace-navigation/1";
  sections: { id: OperatingSectionId; label: string; pages: string[] }[];
}

export function operatingNavigation(kind: keyof typeof TABLES, familyTravel = false): OperatingNavigation {
  // Spreading `pages` gives the caller an array of its own, since the table's are readonly and
  // shared between calls.
  const sections = TABLES[kind]
    .filter(({ id }) => familyTravel || id !== "family-trips")
    .map(({ id, label, pages }) => ({ id, label, pages: [...pages] }));
  return { version: "workspace-navigation/1", sections };
}
