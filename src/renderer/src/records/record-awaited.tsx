import { Button } from "@renderer/kit/button";
import { Waiting } from "@renderer/kit/waiting";
import { useTranslation } from "react-i18next";
import { ReadErrorMessage } from "./zol-error-message";

interface RecordAwaitedProps {
  /** Why the last try failed. */
  error: string | null;
  refresh(): void;
}

/** Fills a page whose record isn't there yet, or couldn't be read. */
export function RecordAwaited({ error, refresh }: RecordAwaitedProps) {
  const { t } = useTranslation();
  return (
    <div data-navigation-ready={error !== null}>
      {error ? (
        <div className="grid justify-items-start gap-3">
          <ReadErrorMessage error={error} value={null} />
          <Button onClick={refresh}>{t("workspaceHub.retry")}</Button>
        </div>
      ) : (
        <Waiting>{t("workspaceHub.loading")}</Waiting>
      )}
    </div>
  );
}
