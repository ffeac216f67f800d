import { errorCode } from "@shared/util/errors";
import { setAsideFile } from "./damaged-files";

/** Whether SQLite takes the file for none of its own, or for half of one. One that is locked, or on a failing disk, may be sound. */
export const isDamage = (error: unknown): boolean =>
  /^SQLITE_(CORRUPT|NOTADB|IOERR_SHORT_READ)/.test(errorCode(error) ?? "");

/** With its log, which SQLite would read into the database that takes the place. */
export const setAsideDatabase = (path: string): void => setAsideFile(path, ["-wal", "-shm"]);
