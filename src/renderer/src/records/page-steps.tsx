import { TurnButtons } from "@renderer/kit/turn-buttons";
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
  const hasPrevious = !disabled && offset > 0;
  const hasNext = !disabled && offset + limit < total;
  return (
    <TurnButtons
      variant="bare"
      previous={t("workspaceHub.previous")}
      next={t("workspaceHub.next")}
      onPrevious={hasPrevious ? () => setOffset(Math.max(0, offset - limit)) : undefined}
      onNext={hasNext ? () => setOffset(offset + limit) : undefined}
    >
      {shown !== undefined && (
        <span className="small quiet">
          {t("workspaceHub.range", { from: offset + 1, to: offset + shown, total })}
        </span>
      )}
      {children}
    </TurnButtons>
  );
}
