import { isObject, isString } from "@shared/util/guards";

const LEVELS = ["info", "warn", "error"] as const;

export type AppLogLevel = (typeof LEVELS)[number];

export interface AppLogEntry {
  ts: number;
  level: AppLogLevel;
  scope: string;
  message: string;
  detail?: string;
}

// By hand: the log is loaded before the browser starts, where a schema library would be felt.
export function isAppLogEntry(value: unknown): value is AppLogEntry {
  if (!isObject(value)) return false;
  const { ts, level, scope, message, detail = "" } = value;
  const hasLevel = LEVELS.some((known) => known === level);
  return typeof ts === "number" && hasLevel && [scope, message, detail].every(isString);
}
