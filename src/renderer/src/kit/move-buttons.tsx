import { tellInput } from "@renderer/util/open-forms";
import { ArrowDown, ArrowUp } from "lucide-react";
import { useRef } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { IconButton } from "./icon-button";

interface MoveButtonsProps {
  /** What is moved. Its row needs a key of its own, not its place. */
  name: string;
  index: number;
  count: number;
  onMove(delta: -1 | 1): void;
}

/** Takes one row of a list up or down, with the focus. */
export function MoveButtons({ name, index, count, onMove }: MoveButtonsProps) {
  const { t } = useTranslation();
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
        label={t("tripPage.moveUp", { name })}
        disabled={index === 0}
        onClick={() => move(-1)}
      />
      <IconButton
        ref={down}
        icon={ArrowDown}
        label={t("tripPage.moveDown", { name })}
        disabled={index === count - 1}
        onClick={() => move(1)}
      />
    </span>
  );
}
