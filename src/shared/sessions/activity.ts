const RANGE_DAYS = ["365", "180", "90", "30", "7"] as const;

type ActivityRangeKey = (typeof RANGE_DAYS)[number];

export interface ActivityDay {
  /** The local date as "YYYY-MM-DD". */
  date: string;
  messages: number;
  tokens: number;
  tokensByModel: Record<string, number>;
}

interface ActivityModelUsage {
  model: string;
  name: string | null;
  input: number;
  output: number;
}

export interface ActivityRangeSummary {
  sessions: number;
  messages: number;
  totalTokens: number;
  activeDays: number;
  currentStreak: number;
  longestStreak: number;
  peakHour: number | null;
  /** Most used first. */
  models: ActivityModelUsage[];
}

export interface ActivityStatsResult {
  /** 365 days, oldest first, ending today. */
  days: ActivityDay[];
  ranges: Record<ActivityRangeKey, ActivityRangeSummary>;
}
