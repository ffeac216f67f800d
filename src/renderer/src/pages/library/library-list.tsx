import { EmptyState } from "@renderer/kit/empty-state";
import { Items } from "@renderer/kit/item";
import { localTime } from "@renderer/util/local-time";
import { useDeferredValue } from "react";
import { useTranslation } from "react-i18next";
import { LibraryItem, type LibraryItemProps } from "./library-item";
import type { LibraryRow } from "./library-rows";

/** Enough to fill a tall window. The others are drawn right after it has been painted. */
const FIRST_ROWS = 25;

interface LibraryListProps extends Omit<LibraryItemProps, "row" | "day"> {
  rows: LibraryRow[];
}

export function LibraryList({ rows, ...props }: LibraryListProps) {
  const { t, i18n } = useTranslation();
  const drawn = useDeferredValue(Number.POSITIVE_INFINITY, FIRST_ROWS);
  if (rows.length === 0) return <EmptyState>{t("contentLibrary.empty")}</EmptyState>;
  return (
    <Items className="mt-3">
      {rows.slice(0, drawn).map((row) => (
        <LibraryItem
          key={`${row.store.id}/${row.content.id}`}
          row={row}
          day={localTime(row.content.updatedAt, i18n.language, { dateStyle: "medium" })}
          {...props}
        />
      ))}
    </Items>
  );
}
