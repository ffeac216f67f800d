import type { TextKey } from "@shared/i18n/translate";

const ERROR_TEXTS = new Map<string, TextKey>([
  ["invalid", "workspaceContent.errors.invalid"],
  ["offline", "workspaceContent.errors.offline"],
  ["resume-required", "workspaceContent.errors.resumeRequired"],
  ["sign-in-again", "workspaceContent.errors.signInAgain"],
  ["access-removed", "workspaceContent.errors.accessRemoved"],
  ["conflict", "workspaceContent.errors.conflict"],
  ["path", "workspaceContent.errors.path"],
  ["storage", "workspaceContent.errors.storage"],
  ["database-lost", "workspaceContent.errors.databaseLost"],
  ["database-damaged", "workspaceContent.errors.databaseDamaged"],
  ["model", "workspaceContent.errors.model"],
  ["missing", "workspaceContent.errors.missing"],
  ["limit", "workspaceContent.errors.limit"],
  ["full", "workspaceContent.errors.full"],
  ["busy", "workspaceContent.errors.busy"],
]);

/** What the code of a failed read or change of a content store means to the user. */
export const contentErrorText = (error: string): TextKey =>
  ERROR_TEXTS.get(error) ?? "workspaceContent.errors.storage";
