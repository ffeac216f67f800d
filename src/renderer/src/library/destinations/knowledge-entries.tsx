import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Item, Items } from "@renderer/kit/item";
import type { DestinationEntry } from "@shared/records/destinations";
import type { LibrarySearch } from "@shared/records/travel-library";
import { useTranslation } from "react-i18next";

const TITLES = {
  venue: "destinations.venuesCount",
  experience: "destinations.experiencesCount",
} as const;

interface KnowledgeEntriesProps {
  kind: keyof typeof TITLES;
  entries: DestinationEntry[];
  total: number;
  /** Opens the travel library, where it can be opened. */
  browse?(query: LibrarySearch): void;
}

/** What there is of one kind around a place. */
export function KnowledgeEntries({ kind, entries, total, browse }: KnowledgeEntriesProps) {
  const { t } = useTranslation();
  if (total === 0) return null;
  return (
    <Disclosure title={t(TITLES[kind], { count: total })}>
      <ShownOfTotal shown={entries.length} total={total} />
      {browse && (
        <Button size="short" className="my-2" onClick={() => browse({ kind })}>
          {t("travelLibrary.viewAll", { count: total })}
        </Button>
      )}
      <Items>
        {entries.map(({ id, name, kind: category, summary }) => (
          <Item key={id} title={name} onOpen={browse && (() => browse({ kind, id }))}>
            {category && <p className="small quiet">{category}</p>}
            {!browse && summary && <p className="wrap-anywhere">{summary}</p>}
          </Item>
        ))}
      </Items>
    </Disclosure>
  );
}

export function ShownOfTotal({ shown, total }: { shown: number; total: number }) {
  const { t } = useTranslation();
  if (shown >= total) return null;
  return <p className="small quiet">{t("destinations.showingKnowledge", { shown, total })}</p>;
}
