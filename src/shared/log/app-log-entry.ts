import { z } from "zod";

const appLogEntry = z.object({
  ts: z.number(),
  level: z.enum(["info", "warn", "error"]),
  scope: z.string(),
  message: z.string(),
  detail: z.string().optional(),
});

export type AppLogEntry = z.infer<typeof appLogEntry>;
export type AppLogLevel = AppLogEntry["level"];

export function isAppLogEntry(value: unknown): value is AppLogEntry {
  return appLogEntry.safeParse(value).success;
}
