import { Circle, CircleCheck, CircleX } from "lucide-react";
import { cx } from "./class-names";
import { Spinner } from "./spinner";

const MARKS = {
  idle: { Icon: Circle, look: "quiet stroke-[2.75] p-[0.1875rem]" },
  waiting: { Icon: Circle, look: "stroke-[2.75] p-[0.1875rem] text-warn" },
  done: { Icon: CircleCheck, look: "text-good" },
  failed: { Icon: CircleX, look: "text-bad" },
  stopped: { Icon: CircleX, look: "quiet" },
};

export type WorkState = "running" | keyof typeof MARKS;

/** How a piece of work stands, in the same colours everywhere. Give a `label` unless a word beside it says so. */
export function StateMark({ state, label }: { state: WorkState; label?: string }) {
  if (state === "running") return <Spinner className="text-tone" label={label} />;
  const { Icon, look } = MARKS[state];
  return <Icon className={cx("icon", look)} {...(label && { role: "img", "aria-label": label })} />;
}
