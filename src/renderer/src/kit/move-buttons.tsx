import { tellInput } from "@renderer/util/open-forms";
import { ArrowDown, ArrowUp } from "lucide-react";
import { useRef } from "react";
import { flushSync } from "react-dom";
import { IconButton } from "./icon-button";

interface MoveButtonsProps {
  /** Of the way up, and of the way down. What is moved needs a key of its own, not its place. */
  labels: [up: string, down: string];
  size?: "short";
  index: number;
  count: number;
  onMove(delta: -1 | 1): void;
}

/** Takes one row of a list up or down, with the focus. */
export function MoveButtons({ labels: [upLabel, downLabel], size, index, count, onMove }: MoveButtonsProps) {
  const up = useRef<HTMLButtonElement>(null);
  const down = useRef<HTMLButtonElement>(null);

  function move(delta: -1 | 1) {
    flushSync(() => onMove(delta));
    tellInput(up.current);
    // The browser drops the focus of what changes its place, and at the end of the list its button rests.
    const [same, other] = delta < 0 ? [up, down] : [down, up];
    (same.current?.disabled ? other : same).current?.focus();
  }

  return (
    <span className="lineup close">
      <IconButton
        ref={up}
        icon={ArrowUp}
        label={upLabel}
        size={size}
        disabled={index === 0}
        onClick={() => move(-1)}
      />
      <IconButton
        ref={down}
        icon={ArrowDown}
        label={downLabel}
        size={size}
        disabled={index === count - 1}
        onClick={() => move(1)}
      />
    </span>
  );
}
