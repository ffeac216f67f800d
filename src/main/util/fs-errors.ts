import { t } from "@shared/i18n/translate";
import { errorCode } from "@shared/util/errors";

const BLOCKED_WRITE_CODES = ["EPERM", "EACCES", "EBUSY"];

/** Windows' ransomware protection refuses writes with a bare permission code; the user needs to be told what to do. */
export function describeWriteError(error: unknown, path: string, platform = process.platform): Error {
  const code = errorCode(error) ?? "";
  if (platform === "win32" && BLOCKED_WRITE_CODES.includes(code)) {
    return new Error(t("errors.fs.blockedWrite", { path, code }));
  }
  return error instanceof Error ? error : new Error(String(error));
}
