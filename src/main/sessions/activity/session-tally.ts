import { isObject, isString } from "@shared/util/guards";
import { z } from "zod";
import { recordOfType } from "../files/session-records";
import { localDayKey } from "./local-days";

const tokenUsage = z.object({ input: z.number(), output: z.number() });

const dayBucket = z.object({
  messages: z.number(),
  models: z.record(z.string(), tokenUsage),
  /** The local hour, "0" to "23", to its number of messages. */
  hours: z.record(z.string(), z.number()),
});

/** What is kept of one session file, also after the file is gone. */
export const sessionActivity = z.object({
  filePath: z.string(),
  mtimeMs: z.number(),
  days: z.record(z.string(), dayBucket),
});

export type TokenUsage = z.infer<typeof tokenUsage>;
export type DayBucket = z.infer<typeof dayBucket>;
export type SessionActivity = z.infer<typeof sessionActivity>;

/** Without a prototype, because a model id may be any text. */
export const emptyBucket = (): DayBucket => ({ messages: 0, models: Object.create(null), hours: {} });

export function addTokens({ models }: DayBucket, model: string, { input, output }: TokenUsage): void {
  const sum = models[model] ?? { input: 0, output: 0 };
  models[model] = { input: sum.input + input, output: sum.output + output };
}

export function addMessages({ hours }: DayBucket, hour: number, count: number): void {
  hours[hour] = (hours[hour] ?? 0) + count;
}

function tokenCount(value: unknown): number {
  const count = isString(value) ? Number(value) : value;
  return typeof count === "number" && Number.isFinite(count) ? count : 0;
}

/** Counts one line of a session file into its day, when it is a dated message. */
export function tallyLine(days: SessionActivity["days"], line: string): void {
  const { timestamp, message } = recordOfType(line, "message") ?? {};
  const date = new Date(isString(timestamp) ? timestamp : Number.NaN);
  if (Number.isNaN(date.getTime())) return;

  const key = localDayKey(date);
  const bucket = days[key] ?? emptyBucket();
  days[key] = bucket;
  bucket.messages += 1;
  addMessages(bucket, date.getHours(), 1);
  if (
    isObject(message) &&
    message.role === "assistant" &&
    isString(message.model) &&
    isObject(message.usage)
  ) {
    const { input, output } = message.usage;
    addTokens(bucket, message.model, { input: tokenCount(input), output: tokenCount(output) });
  }
}
