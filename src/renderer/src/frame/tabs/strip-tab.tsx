import { cx } from "@renderer/kit/class-names";
import { onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { X } from "lucide-react";
import { type ComponentProps, type MouseEvent, type SyntheticEvent, useEffect, useRef } from "react";
import styles from "../workspace-tabs.module.css";

const MIDDLE_BUTTON = 1;

interface StripTabProps extends ComponentProps<"div"> {
  current: boolean;
  tooltip: string;
  /** Without it there is no close button; a middle click closes all the same. */
  closeLabel?: string;
  closeTooltip?: string;
  onOpen?(): void;
  onClose(): void;
}

export function StripTab({
  current,
  tooltip,
  closeLabel,
  closeTooltip,
  onOpen,
  onClose,
  className,
  children,
  ...rest
}: StripTabProps) {
  const ref = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (current) ref.current?.scrollIntoView({ block: "nearest", inline: "nearest" });
  }, [current]);

  function closeOnMiddleClick(event: MouseEvent) {
    if (event.button !== MIDDLE_BUTTON) return;
    event.preventDefault();
    onClose();
  }

  return (
    <div ref={ref} className={cx(styles.stripTab, className)} onAuxClick={closeOnMiddleClick} {...rest}>
      <button
        type="button"
        className={styles.tabFace}
        data-tab
        aria-current={current ? "page" : undefined}
        data-tooltip={tooltip}
        onClick={onFirstClick(() => onOpen?.())}
      >
        {children}
      </button>
      {closeLabel && (
        <IconButton
          icon={X}
          className={styles.tabClose}
          label={closeLabel}
          tooltip={closeTooltip}
          data-in-a-row
          onClick={() => onClose()}
          // Draggable only to swallow the drag, which would otherwise carry the tab off.
          draggable
          onDragStart={swallow}
        />
      )}
    </div>
  );
}

function swallow(event: SyntheticEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
