import { t } from "@shared/i18n/translate";
import { errorCode, errorMessage } from "@shared/util/errors";

const FULL_DISK_CODES = ["ENOSPC", "EDQUOT"];
const REFUSED_CODES = ["EACCES", "EPERM", "EROFS"];
const BLOCKED_WRITE_CODES = ["EPERM", "EACCES", "EBUSY"];

/** Windows' ransomware protection refuses writes with a bare permission code; the user needs to be told what to do. */
export function describeWriteError(error: unknown, path: string, platform = process.platform): Error {
  const code = errorCode(error) ?? "";
  if (platform === "win32" && BLOCKED_WRITE_CODES.includes(code)) {
    return new Error(t("errors.fs.blockedWrite", { path, code }));
  }
  return error instanceof Error ? error : new Error(String(error));
}

/** The system words a full disk or a protected file by a code and a call; the user needs to be told what to do. */
export function describeDiskError(error: unknown): unknown {
  const code = errorCode(error);
  if (!code) return error;
  if (FULL_DISK_CODES.includes(code)) return new Error(t("errors.fs.diskFull"), { cause: error });
  const { path, syscall } = error as NodeJS.ErrnoException;
  const isProtected = path && REFUSED_CODES.includes(code) && !syscall?.startsWith("spawn");
  return isProtected ? new Error(t("errors.fs.protected", { path }), { cause: error }) : error;
}

/** The words for the user, where an error is told rather than thrown. */
export const plainErrorMessage = (error: unknown): string => errorMessage(describeDiskError(error));
