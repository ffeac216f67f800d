import { Waiting } from "@renderer/kit/waiting";
import { ReadErrorMessage, ZolErrorMessage } from "@renderer/records/zol-error-message";
import type { LiveRead } from "@renderer/util/use-live-read";
import type { ReactNode } from "react";

interface PlanReadProps<Value> {
  read: LiveRead<Value>;
  waiting: string;
  /** Whether the answer is about what is shown here. */
  fits(value: Value): boolean;
  /** Given the line to show while offline, unless the screen tells it. */
  children(value: Value, offline: ReactNode): ReactNode;
}

/** What was read of a plan, or why it isn't shown. */
export function PlanRead<Value>({ read: { value, error }, waiting, fits, children }: PlanReadProps<Value>) {
  if (error && error !== "offline") return <ZolErrorMessage error={error} />;
  if (value === null) {
    return <Waiting>{waiting}</Waiting>;
  }
  if (!fits(value)) return <ZolErrorMessage error="model-changed" />;
  return children(value, <ReadErrorMessage error={error} value={value} />);
}
