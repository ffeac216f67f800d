import type { Call } from "./exchange";
import type { Fault } from "./faults";
import type { State } from "./state";
import { hideTokens } from "./tokens";

export interface LoggedRequest {
  n: number;
  at: number;
  method: string;
  path: string;
  body: unknown;
  /** Null while it is being answered, and when the connection was closed instead. */
  status: number | null;
  fault: Fault["mode"] | null;
}

const LONGEST_TEXT = 10_000;

/** Files needn't be kept twice, and tokens not at all. */
const shorten = (_key: string, value: unknown) => {
  if (typeof value !== "string") return value;
  return value.length > LONGEST_TEXT ? `${value.slice(0, 100)}… (${value.length})` : hideTokens(value);
};

export function createRequestLog(state: State) {
  let last = state.all<LoggedRequest>("request").at(-1)?.n ?? 0;
  return {
    /** Enters a request; the function it returns adds what became of it. */
    begin({ method, path, query, body }: Call, fault?: Fault) {
      const n = ++last;
      const target = query.size > 0 ? `${path}?${query}` : path;
      const shown = Buffer.isBuffer(body) ? `${body.length} bytes` : (body ?? null);
      const entry: LoggedRequest = {
        n,
        at: Date.now(),
        method,
        path: target,
        body: JSON.parse(JSON.stringify(shown, shorten)),
        status: null,
        fault: fault?.mode ?? null,
      };
      state.set("request", String(n), entry);
      return (status: number | null) => state.set("request", String(n), { ...entry, status });
    },
    after: (n: number) => state.all<LoggedRequest>("request").filter((entry) => entry.n > n),
  };
}

export type RequestLog = ReturnType<typeof createRequestLog>;
