/*
 * Builds the lineage records from the session files in the Oru store. Paths are collected first,
 * up to a cap, then the files are timed, and their metadata is read with limited concurrency.
 * Parents are given as paths taken from the headers; nothing here checks that a parent is among
 * the records.
 */
import { dirname } from "node:path";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import type { LineageRecord } from "@shared/sessions/session-lineage";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { type SessionFile, sessionFilePaths, subdirectories, timedFiles } from "./files/session-directories";
import { LINEAGE_READ_CONCURRENCY, MAX_LINEAGE_SESSIONS } from "./limits";
import { getSessionsRoot } from "./oru-paths";
import { readSessionMetadataCached } from "./session-metadata";
import { sessionDirName } from "./session-paths";
import { type FindProject, projectFinder, type SessionWorkspace } from "./session-projects";

/** The cap can't follow recency: only the headers tell which sessions are parents. */
async function collectSessionFilePaths(): Promise<string[]> {
  // Directories are listed one after another, so the walk can stop as soon as the cap is passed.
  // With 1,990 paths so far and 30 in the next directory, the total of 2,020 is cut to 2,000;
  // exactly 2,000 passes without a warning.
  let paths: string[] = [];
  for (const directory of await subdirectories(getSessionsRoot())) {
    paths = paths.concat(await sessionFilePaths(directory));
    if (paths.length > MAX_LINEAGE_SESSIONS) {
      console.warn(
        `[lineage] Session store exceeds ${MAX_LINEAGE_SESSIONS} sessions; the timeline is truncated and some forks will render as roots.`,
      );
      return paths.slice(0, MAX_LINEAGE_SESSIONS);
    }
  }
  return paths;
}

async function readRecord(
  { path, modifiedAt }: SessionFile,
  findProject: FindProject,
): Promise<LineageRecord | null> {
  const { header, name, preview } = await readSessionMetadataCached(path, modifiedAt);
  // Without a header neither parent nor folder is known, so the file gives no record.
  if (!header) return null;
  const project = findProject(sessionDirName(dirname(path), getSessionsRoot()), header.cwd);
  return {
    sessionId: sessionIdFromPath(path),
    path,
    name,
    preview,
    projectPath: project.path,
    projectName: project.name,
    parentPath: header.parentSession,
  };
}

/** One record for each session of the Oru store; Quon sessions have no lineage. */
export async function readSessionLineage(
  workspaces: readonly SessionWorkspace[] = [],
): Promise<LineageRecord[]> {
  // Files whose time can't be read, such as those deleted since the listing, drop out here.
  const files = await timedFiles(await collectSessionFilePaths());
  const findProject = await projectFinder(workspaces);
  const records = await mapWithConcurrency(files, LINEAGE_READ_CONCURRENCY, (file) =>
    readRecord(file, findProject),
  );
  return records.filter((record) => record !== null);
}
