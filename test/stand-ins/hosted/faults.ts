import { z } from "zod";
import type { Call } from "./exchange";

const target = {
  /** Any, when left out. */
  method: z.string().optional(),
  /** As sent, or as it stands after the base of the record routes; a final "*" stands for any ending. */
  path: z.string().startsWith("/"),
  times: z.int().positive().default(1),
};

export const faultSchema = z.discriminatedUnion("mode", [
  /** Answers this, and carries nothing out. */
  z.strictObject({
    ...target,
    mode: z.literal("refuse"),
    status: z.int().min(200).max(599),
    body: z.unknown().default({ error: { code: "refused" } }),
  }),
  /** Never arrives: a load balancer or proxy answers in the service's place, with a page. */
  z.strictObject({ ...target, mode: z.literal("page"), status: z.int().min(400).max(599).default(404) }),
  /** Closes the connection, and carries nothing out. */
  z.strictObject({ ...target, mode: z.literal("drop-before") }),
  /** Carries the request out, then closes the connection. */
  z.strictObject({ ...target, mode: z.literal("drop-after") }),
  /** Carries the request out at once and answers late. */
  z.strictObject({ ...target, mode: z.literal("delay"), ms: z.int().positive() }),
  /** Carries the request out, and never gets to the end of its answer. */
  z.strictObject({ ...target, mode: z.literal("stall") }),
  /** Carries the request out and answers broken JSON, nothing, or for another workspace. */
  z.strictObject({ ...target, mode: z.enum(["garbage", "empty", "foreign"]) }),
]);

export type Fault = z.output<typeof faultSchema>;

const RECORD_BASE = /^\/api\/(v1\/oru\/zol|desktop\/v1)(?=\/)/;

function matches(fault: Fault, { method, path }: Pick<Call, "method" | "path">): boolean {
  if (fault.method && fault.method !== method) return false;
  return [path, path.replace(RECORD_BASE, "")].some((form) =>
    fault.path.endsWith("*") ? form.startsWith(fault.path.slice(0, -1)) : form === fault.path,
  );
}

export function createFaults() {
  let waiting: Fault[] = [];
  return {
    add(fault: Fault) {
      waiting.push(fault);
    },
    /** The fault that this request meets, if any; it is used up after its number of times. */
    take(call: Pick<Call, "method" | "path">): Fault | undefined {
      const fault = waiting.find((each) => matches(each, call));
      if (fault) fault.times--;
      waiting = waiting.filter(({ times }) => times > 0);
      return fault;
    },
    clear() {
      waiting = [];
    },
  };
}

export type Faults = ReturnType<typeof createFaults>;
