import { t } from "@shared/i18n/translate";
import { pathExists } from "./path-exists";

/** For a program that couldn't start: the system blames the program also when it is its folder that is gone. */
export async function missingFolderMessage(folder: string): Promise<string | undefined> {
  return (await pathExists(folder)) ? undefined : t("errors.workspace.folderMissing", { path: folder });
}
