import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import type { QueryPages } from "./use-query-pages";

interface PageStepsProps extends QueryPages {
  /** How many rows this page has, to tell which of all they are. */
  shown?: number;
  /** There is no turning the page now. */
  disabled?: boolean;
  /** Other words on where the user is. */
  children?: ReactNode;
}

/** Leads through the pages of a long list; a short one has none. */
export function PageSteps({ offset, limit, total, setOffset, shown, disabled, children }: PageStepsProps) {
  const { t } = useTranslation();
  if (total <= limit) return null;
  return (
    <Toolbar>
      <Button
        variant="bare"
        size="short"
        disabled={disabled || offset === 0}
        onClick={() => setOffset(Math.max(0, offset - limit))}
      >
        {t("workspaceHub.previous")}
      </Button>
      {shown !== undefined && (
        <span className="small quiet">
          {t("workspaceHub.range", { from: offset + 1, to: offset + shown, total })}
        </span>
      )}
      {children}
      <Button
        variant="bare"
        size="short"
        disabled={disabled || offset + limit >= total}
        onClick={() => setOffset(offset + limit)}
      >
        {t("workspaceHub.next")}
      </Button>
    </Toolbar>
  );
}
