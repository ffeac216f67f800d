import { Notice } from "@renderer/kit/notice";
import type { LibraryEntry } from "@shared/content/types";
import { useTranslation } from "react-i18next";
import { PendingNotes } from "./pending-notes";
import { storeLabel } from "./store-choices";
import type { Library } from "./use-library";

interface LibraryMessagesProps {
  actions: Library;
  stores: LibraryEntry[];
  /** Whether to tell of the notes of older versions. */
  withNotes: boolean;
}

/** What went wrong, and what waits for the user. */
export function LibraryMessages({ actions, stores, withNotes }: LibraryMessagesProps) {
  const { t } = useTranslation();
  const { library, error } = actions;
  const migration = withNotes ? library?.migration : undefined;
  return (
    <div className="mt-3 grid gap-3 empty:hidden">
      {error && <Notice variant="bad">{t("contentLibrary.failed", { code: error })}</Notice>}
      {migration?.error && (
        <Notice variant="bad">{t("contentLibrary.migrationError", { code: migration.error })}</Notice>
      )}
      {library && !!migration?.pending.length && <PendingNotes {...actions} library={library} />}
      {stores
        .filter(({ status }) => status === "unavailable")
        .map((store) => (
          <Notice key={store.id} variant="plain">
            {t("contentLibrary.unavailable", { name: storeLabel(store, t) })}
          </Notice>
        ))}
    </div>
  );
}
