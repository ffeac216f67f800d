import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import { useEffect, useRef } from "react";
import { useTranslation } from "react-i18next";

export const PAGE_SIZE = 50;

export type PageTurn = "previous" | "next";

interface QueryPagerProps {
  /** All rows of the query, not only those of this page. */
  total: number;
  offset: number;
  /** How the user came to this page. */
  turn: PageTurn | null;
  onTurn(turn: PageTurn, offset: number): void;
}

export function QueryPager({ total, offset, turn, onTurn }: QueryPagerProps) {
  const { t } = useTranslation();
  const toolbar = useRef<HTMLDivElement>(null);
  // The button that was pressed went with its page, and the keyboard would have to start from the top.
  useEffect(() => {
    if (!turn || document.activeElement !== document.body) return;
    const buttons = toolbar.current?.querySelectorAll<HTMLButtonElement>("button:not([disabled])") ?? [];
    Array.from(buttons)
      .at(turn === "next" ? -1 : 0)
      ?.focus({ preventScroll: true });
  }, [turn]);

  return (
    <Toolbar ref={toolbar} className="mt-3">
      <Button
        variant="bare"
        className="-ml-3"
        disabled={offset === 0}
        onClick={() => onTurn("previous", Math.max(0, offset - PAGE_SIZE))}
      >
        {t("zol.previous")}
      </Button>
      <span className="small quiet">{t("zol.results", { count: total })}</span>
      <Button
        variant="bare"
        disabled={offset + PAGE_SIZE >= total}
        onClick={() => onTurn("next", offset + PAGE_SIZE)}
      >
        {t("zol.next")}
      </Button>
    </Toolbar>
  );
}
