import { fileCategoryChoices } from "@renderer/intake/file-category-label";
import { Button } from "@renderer/kit/button";
import type { Choice } from "@renderer/kit/choice";
import { Field } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import type { FileCategory } from "@shared/content/content-model";
import { Search } from "lucide-react";
import { startTransition, useState } from "react";
import { useTranslation } from "react-i18next";
import {
  hasCategories,
  LIBRARY_FILTERS,
  type LibraryFilter,
  type LibrarySearch,
  PAGE_FILTERS,
} from "./library-rows";

const ALL_FILTERS = Object.keys(LIBRARY_FILTERS) as LibraryFilter[];

interface LibraryToolbarProps {
  search: LibrarySearch;
  onSearch(change: Partial<LibrarySearch>): void;
  /** Absent when the library is that of one workspace. */
  stores?: { chosen: string; choices: Choice<string>[]; onChoose(id: string): void } | undefined;
  busy: boolean;
  /** Absent while there is no one store to take the file. */
  onImport?: (() => void) | undefined;
}

export function LibraryToolbar({ search, onSearch, stores, busy, onImport }: LibraryToolbarProps) {
  const { t } = useTranslation();
  const { filter, pagesOnly } = search;
  const [query, setQuery] = useState(search.query);

  function find(text: string) {
    setQuery(text);
    // A long list must not hold up the next key.
    startTransition(() => onSearch({ query: text }));
  }

  return (
    <Toolbar>
      <Field
        type="search"
        icon={Search}
        aria-label={t("contentLibrary.search")}
        placeholder={t("contentLibrary.search")}
        value={query}
        onChange={(event) => find(event.target.value)}
      />
      {stores && (
        <Select
          aria-label={t("contentLibrary.workspace")}
          value={stores.chosen}
          options={[{ value: "", label: t("contentLibrary.allWorkspaces") }, ...stores.choices]}
          onChange={stores.onChoose}
        />
      )}
      <Select<LibraryFilter>
        aria-label={t("contentLibrary.filter")}
        value={filter}
        options={(pagesOnly ? PAGE_FILTERS : ALL_FILTERS).map((value) => ({
          value,
          label: t(LIBRARY_FILTERS[value]),
        }))}
        onChange={(chosen) => onSearch({ filter: chosen })}
      />
      {!pagesOnly && hasCategories(filter) && (
        <Select<FileCategory | "">
          aria-label={t("travelPages.fileCategory")}
          value={search.category}
          options={[{ value: "", label: t("travelPages.allCategories") }, ...fileCategoryChoices(t)]}
          onChange={(category) => onSearch({ category })}
        />
      )}
      {onImport && (
        <Button className="end" disabled={busy} onClick={onImport}>
          {t("workspaceContent.import")}
        </Button>
      )}
    </Toolbar>
  );
}
