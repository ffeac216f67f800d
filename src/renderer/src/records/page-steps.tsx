import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import type { QueryPages } from "./use-query-pages";

/** Leads through the pages of a long list; a short one has none. `children` tell where the user is. */
export function PageSteps({
  offset,
  limit,
  total,
  setOffset,
  children,
}: QueryPages & { children?: ReactNode }) {
  const { t } = useTranslation();
  if (total <= limit) return null;
  return (
    <Toolbar>
      <Button
        variant="bare"
        size="short"
        disabled={offset === 0}
        onClick={() => setOffset(Math.max(0, offset - limit))}
      >
        {t("workspaceHub.previous")}
      </Button>
      {children}
      <Button
        variant="bare"
        size="short"
        disabled={offset + limit >= total}
        onClick={() => setOffset(offset + limit)}
      >
        {t("workspaceHub.next")}
      </Button>
    </Toolbar>
  );
}
