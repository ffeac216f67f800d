import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { ErrorBoundary } from "@renderer/kit/error-boundary";
import { TriangleAlert } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslation } from "react-i18next";

/** An error boundary for a whole region, which the user can have drawn again. */
export function FaultGuard({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const [attempt, setAttempt] = useState(0);
  const retry = <Button onClick={() => setAttempt(attempt + 1)}>{t("common.retry")}</Button>;
  const fallback = (
    <div role="alert" className="m-auto">
      <EmptyState icon={TriangleAlert} title={t("app.errorBoundary.fallback")} action={retry} />
    </div>
  );
  return (
    <ErrorBoundary key={attempt} fallback={fallback}>
      {children}
    </ErrorBoundary>
  );
}
