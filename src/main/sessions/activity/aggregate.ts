import type { ActivityDay, ActivityRangeSummary, ActivityStatsResult } from "@shared/sessions/activity";
import { dayKeyBefore } from "./local-days";
import {
  addMessages,
  addTokens,
  type DayBucket,
  emptyBucket,
  type SessionActivity,
  type TokenUsage,
} from "./session-tally";

const WINDOW_DAYS = 365;
const HOURS = Array.from({ length: 24 }, (_, hour) => hour);

/** One day over all sessions. */
interface Day extends DayBucket {
  date: string;
  sessionIds: string[];
}

const tokensOf = ({ input, output }: TokenUsage) => input + output;
const totalTokens = ({ models }: DayBucket) =>
  Object.values(models).reduce((sum, usage) => sum + tokensOf(usage), 0);

function addBucket(total: DayBucket, { messages, models, hours }: DayBucket): void {
  total.messages += messages;
  for (const [model, usage] of Object.entries(models)) addTokens(total, model, usage);
  for (const hour of HOURS) addMessages(total, hour, hours[hour] ?? 0);
}

/** The window's days, oldest first. */
function sumByDay(sessions: ReadonlyMap<string, SessionActivity>, now: Date): Day[] {
  const window = new Map<string, Day>();
  for (let age = WINDOW_DAYS - 1; age >= 0; age--) {
    const date = dayKeyBefore(now, age);
    window.set(date, { ...emptyBucket(), date, sessionIds: [] });
  }
  for (const [sessionId, { days }] of sessions) {
    for (const [date, bucket] of Object.entries(days)) {
      const day = window.get(date);
      if (!day) continue;
      addBucket(day, bucket);
      day.sessionIds.push(sessionId);
    }
  }
  return [...window.values()];
}

function computeStreaks(days: readonly Day[]) {
  let currentStreak = 0;
  let longestStreak = 0;
  for (const { messages } of days) {
    currentStreak = messages > 0 ? currentStreak + 1 : 0;
    longestStreak = Math.max(longestStreak, currentStreak);
  }
  return { currentStreak, longestStreak };
}

function peakHour({ hours }: DayBucket): number | null {
  const counts = HOURS.map((hour) => hours[hour] ?? 0);
  const highest = Math.max(...counts);
  return highest > 0 ? counts.indexOf(highest) : null;
}

function aggregateRange(days: readonly Day[], modelNames: ReadonlyMap<string, string>): ActivityRangeSummary {
  const total = emptyBucket();
  for (const day of days) addBucket(total, day);
  return {
    sessions: new Set(days.flatMap(({ sessionIds }) => sessionIds)).size,
    messages: total.messages,
    totalTokens: totalTokens(total),
    activeDays: days.filter(({ messages }) => messages > 0).length,
    ...computeStreaks(days),
    peakHour: peakHour(total),
    models: Object.entries(total.models)
      .map(([model, usage]) => ({ model, name: modelNames.get(model) ?? null, ...usage }))
      .sort((a, b) => tokensOf(b) - tokensOf(a)),
  };
}

function describeDay(day: Day): ActivityDay {
  const byModel = Object.entries(day.models).map(([model, usage]) => [model, tokensOf(usage)]);
  return {
    date: day.date,
    messages: day.messages,
    tokens: totalTokens(day),
    tokensByModel: Object.fromEntries(byModel),
  };
}

export function aggregate(
  sessions: ReadonlyMap<string, SessionActivity>,
  modelNames: ReadonlyMap<string, string>,
  now: Date,
): ActivityStatsResult {
  const days = sumByDay(sessions, now);
  const last = (count: number) => aggregateRange(days.slice(-count), modelNames);
  return {
    days: days.map(describeDay),
    ranges: { 365: last(365), 180: last(180), 90: last(90), 30: last(30), 7: last(7) },
  };
}
