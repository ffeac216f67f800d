/*
 * Lets the user go through the library around a place by kind, by search words and page by page.
 * The list fetches nothing and holds no result: every choice is turned into a new LibraryQuery by
 * one of the moves and handed to the caller's open, and the matching content comes back as a prop.
 * The one thing it keeps itself is the text in the search field, which has no effect until the
 * form is submitted.
 */
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Item, Items } from "@renderer/kit/item";
import { Toolbar } from "@renderer/kit/toolbar";
import { ViewTabs } from "@renderer/kit/view-tabs";
import type { LibraryKnowledge, LibraryQuery } from "@shared/records/travel-library";
import { Search } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { LIBRARY_KINDS } from "./library-facts";
import { toFirstPage, toItem, toKind, toNextPage, toSearch } from "./library-moves";

const MAX_SEARCH_LENGTH = 100;

interface LibraryListProps {
  /**
   * What is being shown now. The moves start from it, so the place and a journey's target carry
   * over.
   */
  library: LibraryQuery;
  /** Missing while it is read, and where the source has nothing for the place. */
  content: LibraryKnowledge["content"] | undefined;
  /**
   * Receives the complete next query, not a change to the present one.
   */
  open(library: LibraryQuery): void;
}

/** One kind of items around a place, a page at a time. */
export function LibraryList({ library, content, open }: LibraryListProps) {
  const { t } = useTranslation();
  // A missing search becomes "" so that the field has a string from the start. A missing cursor
  // means the first page, where the button back to it is not offered.
  const { kind, search = "", after } = library.query;
  // The query gives the initial text only; later renders leave alone what is being typed.
  const [text, setText] = useState(search);
  const searchLabel = t("travelLibrary.search");
  return (
    <>
      <ViewTabs
        label={t("travelLibrary.categories")}
        value={kind}
        tabs={LIBRARY_KINDS.map((each) => ({ value: each.kind, label: t(each.label) }))}
        onChange={(chosen) => open(toKind(library, chosen))}
      />
      <form
        className="my-4 flex gap-2"
        onSubmit={(event) => {
          // Keeps the browser from submitting the form itself, which would load the window anew.
          event.preventDefault();
          // The move trims the words and leaves the cursor out, so a search made on the third page
          // begins at its own first page.
          open(toSearch(library, text));
        }}
      >
        <Field
          type="search"
          short
          icon={Search}
          className="min-w-0 flex-1"
          aria-label={searchLabel}
          placeholder={searchLabel}
          maxLength={MAX_SEARCH_LENGTH}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
        <Button type="submit">{t("travelLibrary.searchButton")}</Button>
      </form>
      {content && (
        <>
          <p className="small quiet mb-1">{t("travelLibrary.results", { count: content.total })}</p>
          {content.entries.length > 0 ? (
            <Items>
              {content.entries.map((entry) => (
                <Item key={entry.id} title={entry.name} onOpen={() => open(toItem(library, entry))}>
                  {entry.category && <p className="small quiet">{entry.category}</p>}
                </Item>
              ))}
            </Items>
          ) : (
            <p className="quiet">{t("travelLibrary.noResults")}</p>
          )}
          <Toolbar className="mt-3 empty:hidden">
            {after !== undefined && (
              <Button size="short" onClick={() => open(toFirstPage(library))}>
                {t("travelLibrary.first")}
              </Button>
            )}
            <NextPage cursor={content.nextCursor} onOpen={(cursor) => open(toNextPage(library, cursor))} />
          </Toolbar>
        </>
      )}
    </>
  );
}

/**
 * The cursor is passed on as it came, and null marks the last page. Returning null there lets the
 * toolbar be truly empty, and so hidden, when there is no way back either.
 */
function NextPage({ cursor, onOpen }: { cursor: string | null; onOpen(cursor: string): void }) {
  const { t } = useTranslation();
  if (cursor === null) return null;
  return (
    <Button size="short" onClick={() => onOpen(cursor)}>
      {t("travelLibrary.next")}
    </Button>
  );
}
