import { relative } from "node:path";
import { isPathWithin } from "@shared/files/path-within";

const ARTIFACT_DIR = /^\d{4}-\d{2}-\d{2}T[\d-]+Z_[0-9a-fA-F-]{36}$/;

const hyphenate = (path: string) => path.replace(/[/\\:]/g, "-");

/** The Oru engine's directory name for a project: /home/alice gives --home-alice--. */
export function sanitizePath(path: string): string {
  return `--${hyphenate(path.replace(/^[/\\]/, ""))}--`;
}

/** The Quon engine's directory name for a project. All three paths have their links resolved. */
export function quonSessionDirName(project: string, home: string, temp: string): string {
  if (isPathWithin(home, project)) return `-${hyphenate(relative(home, project))}`;
  if (!isPathWithin(temp, project)) return sanitizePath(project);
  const below = relative(temp, project);
  return below ? `-tmp-${hyphenate(below)}` : "-tmp";
}

/** For display only: a hyphen in a folder's name can't be told from a separator. */
export function desanitizeSessionDir(name: string): string {
  if (!name.startsWith("--") || !name.endsWith("--")) return name;
  const pieces = name.slice(2, -2).split("-");
  const [drive = "", afterDrive, ...rest] = pieces;
  if (/^[a-z]$/i.test(drive) && afterDrive === "") {
    return `${drive.toUpperCase()}:\\${rest.filter(Boolean).join("\\")}`;
  }
  return `/${pieces.filter(Boolean).join("/")}`;
}

/** A project directory's name relative to its store. */
export function sessionDirName(dir: string, root: string): string {
  const below = dir.startsWith(root) ? dir.slice(root.length) : dir;
  return below.replace(/^[/\\]+/, "").replaceAll("\\", "/");
}

/** Quon keeps a session's subagent transcripts in such a directory, right beside the projects. */
export function isSessionArtifactDir(name: string): boolean {
  return ARTIFACT_DIR.test(name);
}
