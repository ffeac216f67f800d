/*
 * Opens the JSON file that holds the workspace records and the active id, with a schema that drops
 * unusable entries one by one instead of refusing the whole list.
 */
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { BackedUpJsonFile } from "@main/storage/backed-up-json";
import { isObject, isString } from "@shared/util/guards";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { z } from "zod";

export const WORKSPACES_FILE = "workspaces.json";

/** Records are taken as they are, fields of other versions included; only id and folder are indispensable. */
function isUsableRecord(value: unknown): value is WorkspaceRecord {
  return isObject(value) && isString(value.id) && isString(value.path);
}

const withKind = (record: WorkspaceRecord): WorkspaceRecord => ({ ...record, kind: record.kind ?? "folder" });

/**
 * An active id that is missing or no string reads as null, whereas a `workspaces` that is no array
 * fails the schema.
 */
const storedWorkspaces = z.object({
  workspaces: z.array(z.unknown()).transform((entries) => entries.filter(isUsableRecord).map(withKind)),
  activeWorkspaceId: z.string().nullable().catch(null),
});

export function openWorkspacesFile() {
  return new BackedUpJsonFile(getGuiDataPath(WORKSPACES_FILE), storedWorkspaces);
}
