/*
 * Declares the request channels for dialogs, paths, the version, diagnostics and update checks.
 * Arguments are described by runtime schemas, while replies are only typed.
 */
import { record, text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type { DiagnosticsReport } from "./diagnostics-report";
import type { UpdateCheckResult } from "./update-check";

export interface PathKind {
  exists: boolean;
  isDirectory: boolean;
}

/**
 * Used at each level of the filter schema, so a wrong list, entry or extension gives the same
 * message.
 */
const FILTERS_REFUSAL = { error: "filters must be a list of names and extensions" };

const fileFilter = z.object(
  { name: z.string(FILTERS_REFUSAL), extensions: z.array(z.string(FILTERS_REFUSAL), FILTERS_REFUSAL) },
  FILTERS_REFUSAL,
);

const dialogOptions = record("options", {
  title: text("title").optional(),
  filters: z.array(fileFilter, FILTERS_REFUSAL).optional(),
});

/**
 * An unknown mode turns into undefined and the dialog request still goes through, whereas a
 * malformed filter is refused.
 */
const openDialogOptions = dialogOptions.extend({
  mode: z.enum(["directory", "either"]).optional().catch(undefined),
});

/**
 * A string outside the list is quoted back, as in "Invalid path name: music"; a number gets "name
 * must be a string".
 */
const pathName = z.enum(["home", "appData", "userData", "temp", "desktop", "documents"], {
  error: ({ input }) => (typeof input === "string" ? `Invalid path name: ${input}` : "name must be a string"),
});

export const systemChannels = {
  openDialog: request("system:open-dialog", openDialogOptions.nullish()).returns<string | null>(),
  openAttachmentDialog: request("system:open-attachment-dialog", dialogOptions.nullish()).returns<string[]>(),
  getPath: request("system:get-path", pathName).returns<string>(),
  pathKind: request("system:path-kind", z.string().catch("")).returns<PathKind>(),
  openExternal: request("system:open-external", text("url")).returns<void>(),
  getVersion: request("system:get-version").returns<string>(),
};

export const diagnosticsChannels = {
  get: request("diagnostics:get").returns<DiagnosticsReport>(),
};

export const updatesChannels = {
  check: request("update:check").returns<UpdateCheckResult>(),
};
