import { getGuiDataPath } from "@main/storage/app-data-paths";
import { readJsonFile } from "@main/storage/json-file";
import type { HouseholdSettings } from "@shared/records/family-overview";
import { z } from "zod";

const householdSettings = z.object({
  propertyEntities: z.array(z.string()).optional(),
  cashFootnote: z.string().optional(),
}) satisfies z.ZodType<HouseholdSettings>;

/** What the household itself has written down on this machine, where it has. */
export async function readHouseholdSettings(): Promise<HouseholdSettings> {
  const { data } = householdSettings.safeParse(await readJsonFile(getGuiDataPath("household.json")));
  return data ?? {};
}
