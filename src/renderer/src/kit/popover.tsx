import { Popover as Base } from "@base-ui/react/popover";
import type { ReactElement, ReactNode } from "react";
import { cx } from "./class-names";
import { FaultGuard } from "./fault-guard";
import { useFirstFocus } from "./use-first-focus";
import { type OpenStateProps, useOpenState } from "./use-open-state";

export interface PopupProps extends OpenStateProps {
  /** The button that opens it. */
  trigger: ReactElement;
  side?: "top" | "bottom" | "left" | "right";
  align?: "start" | "center" | "end";
  className?: string;
  children: ReactNode;
}

export const POSITIONER_PROPS = { sideOffset: 6, collisionPadding: 8, className: "z-(--z-popup)" };

/** A small panel beside its button, such as a picker with a search field. Mark the first focus with `data-autofocus`. */
export function Popover({
  label,
  trigger,
  side,
  align = "start",
  className,
  children,
  ...state
}: PopupProps & { label: string }) {
  return (
    <Base.Root {...useOpenState(state)}>
      <Base.Trigger render={trigger} />
      <Base.Portal>
        <Base.Positioner side={side} align={align} {...POSITIONER_PROPS}>
          <Base.Popup className={cx("popover", className)} aria-label={label} {...useFirstFocus()}>
            <FaultGuard shape="line">{children}</FaultGuard>
          </Base.Popup>
        </Base.Positioner>
      </Base.Portal>
    </Base.Root>
  );
}
