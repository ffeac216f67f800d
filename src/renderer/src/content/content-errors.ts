import { MAX_PAGES } from "@shared/content/page-tree";
import type { TextKey } from "@shared/i18n/translate";

const ERROR_TEXTS = new Map<string, TextKey>([
  ["invalid", "workspaceContent.errors.invalid"],
  ["no-backup", "workspaceContent.errors.noBackup"],
  ["page-limit", "workspaceContent.errors.pageLimit"],
  ["no-text", "workspaceContent.errors.noText"],
  ["offline", "workspaceContent.errors.offline"],
  ["resume-required", "workspaceContent.errors.resumeRequired"],
  ["sign-in-again", "workspaceContent.errors.signInAgain"],
  ["access-removed", "workspaceContent.errors.accessRemoved"],
  ["conflict", "workspaceContent.errors.conflict"],
  ["changed", "zol.conflict"],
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

/**
 * What the code of a failed read or change of a content store means to the user. Of the limits, the number of pages is the
 * one that fills up unnoticed; its text also names that `total`.
 */
export const contentErrorText = (error: string, total = 0): TextKey =>
  error === "limit" && total >= MAX_PAGES
    ? "workspaceContent.errors.pages"
    : (ERROR_TEXTS.get(error) ?? "workspaceContent.errors.storage");

/** Where the document lies that has grown too large, which only its own code tells. */
export const outgrownFile = (error: string): string | undefined => /^outgrown:(.+)/s.exec(error)?.[1];

/** It is no use to try again: the store takes no more. */
export const isFull = (error: string): boolean => error === "limit" || error === "full";
