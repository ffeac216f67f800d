import { constants, copyFile, mkdir, readFile, rm } from "node:fs/promises";
import { join, parse } from "node:path";
import { saveFile } from "@main/storage/save-file";
import { errorCode } from "@shared/util/errors";
import type { Tab } from "../browser/tab";
import { warn } from "../warn";

export interface DownloadOptions {
  downloadsDir(): string;
  askWhere(defaultPath: string): Promise<string | null>;
  tellFailure(name: string): Promise<void>;
}

async function copyUnderFreeName(source: string, wanted: string) {
  const { dir, name, ext } = parse(wanted);
  await mkdir(dir, { recursive: true });
  for (let copy = 0; ; copy++) {
    try {
      return await copyFile(
        source,
        copy ? join(dir, `${name} (${copy})${ext}`) : wanted,
        constants.COPYFILE_EXCL,
      );
    } catch (error) {
      if (errorCode(error) !== "EEXIST") throw error;
    }
  }
}

/** A file that stands there already stays until the new one is whole. */
async function copyTo(source: string, path: string) {
  await copyFile(source, path, constants.COPYFILE_EXCL).catch(async (error) => {
    if (errorCode(error) !== "EEXIST") throw error;
    await saveFile(path, await readFile(source));
  });
}

async function deliver(file: string, name: string, { downloadsDir, askWhere }: DownloadOptions) {
  const suggested = join(downloadsDir(), name);
  const chosen = await askWhere(suggested).catch(() => undefined);
  try {
    // Where nobody can be asked, the file goes where a browser would put it.
    if (chosen === undefined) await copyUnderFreeName(file, suggested);
    else if (chosen) await copyTo(file, chosen);
  } finally {
    await rm(file);
  }
}

/** What the page offers as a download is saved through the save dialog. A preview downloads nothing. */
export function handleDownloads(
  { browser: { session, profileDir }, id }: Tab,
  options: DownloadOptions,
): Promise<unknown> {
  // The browser keeps a download here until the user has said where it goes.
  const holdingDir = join(profileDir, "downloads");
  const names = new Map<string, string>();
  session.on("Browser.downloadWillBegin", ({ guid, frameId, suggestedFilename }) => {
    if (frameId === id) names.set(guid, suggestedFilename);
    else session.post("Browser.cancelDownload", { guid });
  });
  session.on("Browser.downloadProgress", ({ guid, state }) => {
    const name = names.get(guid);
    if (name === undefined || state === "inProgress") return;
    names.delete(guid);
    // Where the browser's own disk is full, it ends before anybody is asked where it goes.
    const delivery =
      state === "completed" ? deliver(join(holdingDir, guid), name, options) : Promise.reject(state);
    delivery.catch((error) => {
      warn("A download was not saved", error);
      options.tellFailure(name).catch(() => {});
    });
  });
  return session.send("Browser.setDownloadBehavior", {
    behavior: "allowAndName",
    downloadPath: holdingDir,
    eventsEnabled: true,
  });
}
