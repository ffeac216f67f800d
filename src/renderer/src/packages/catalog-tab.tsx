/*
 * Searches the package catalogue in the app store and offers an install for what it finds. The tab
 * filters the catalogue by the query, compares the names with those of the installed packages and
 * hands each row its entry and a plain flag. It doesn't start the first load; from here the
 * catalogue is requested only by the retry button. An install goes to the store, and the row
 * changes to its badge once the store's installed list holds the name.
 */
import { Badge } from "@renderer/kit/badge";
import { Button, LinkButton } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { Field } from "@renderer/kit/field";
import { IconButton } from "@renderer/kit/icon-button";
import { Item, Items } from "@renderer/kit/item";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { openExternal } from "@renderer/util/open-external";
import { useAttempt } from "@renderer/util/use-attempt";
import { filterCatalog } from "@shared/packages/package-filter";
import type { CatalogPackage } from "@shared/packages/types";
import { Check, CircleAlert, ExternalLink, FolderGit2, Search, Store } from "lucide-react";
import { memo, useMemo, useState } from "react";
import { Trans, useTranslation } from "react-i18next";

/**
 * Limits the rows drawn, not the search: of 250 matches the first 100 are shown, and the line
 * below them gives both numbers.
 */
const CATALOG_RENDER_CAP = 100;

/**
 * Memoised on an entry and a boolean, so a keystroke in the search or a change to the installed
 * list passes by the rows whose props stay the same.
 */
const CatalogRow = memo(function CatalogRow({
  entry,
  installed,
}: {
  entry: CatalogPackage;
  installed: boolean;
}) {
  const { t } = useTranslation();
  const { busy, attempt } = useAttempt();
  const { name, type, description, npmUrl, repoUrl } = entry;
  // Either part can be missing. Filtering before the join leaves no stray separator beside a lone
  // author, and with neither part the string is empty and its line isn't drawn.
  const origin = [entry.author, entry.downloadsDisplay].filter(Boolean).join(" · ");
  const install = () => useAppStore.getState().installPackage(entry.installCommand);
  return (
    <Item
      title={name}
      beside={<Badge variant={type === "extension" ? "good" : "tone"}>{type}</Badge>}
      actions={
        <div className="lineup close">
          {npmUrl && (
            <IconButton
              size="short"
              icon={ExternalLink}
              label={t("packages.viewOnNpm")}
              data-package={name}
              onClick={() => openExternal(npmUrl)}
            />
          )}
          {repoUrl && (
            <IconButton
              size="short"
              icon={FolderGit2}
              label={t("packages.catalog.viewRepo")}
              onClick={() => openExternal(repoUrl)}
            />
          )}
          <span className="grid min-w-23 justify-items-end">
            {installed ? (
              <Badge variant="good">
                <Check className="icon tiny" />
                {t("common.installed")}
              </Badge>
            ) : (
              <Button size="short" data-package={name} busy={busy} onClick={() => attempt(install)}>
                {t("common.install")}
              </Button>
            )}
          </span>
        </div>
      }
    >
      {description && <p className="soft two-lines">{description}</p>}
      {origin && <span className="small quiet">{origin}</span>}
    </Item>
  );
});

interface NothingFoundProps {
  catalogPage: string | undefined;
  /** The catalogue is never empty: then it could not be read. */
  unreachable: boolean;
}

function NothingFound({ catalogPage, unreachable }: NothingFoundProps) {
  const { t } = useTranslation();
  const retry = <Button onClick={() => useAppStore.getState().loadCatalog()}>{t("common.retry")}</Button>;
  // Only an unreachable catalogue gets the retry button. The hint waits for the page's address;
  // the scheme is stripped from the text shown, while the link opens the full address.
  return (
    <EmptyState
      icon={unreachable ? CircleAlert : Store}
      title={t(unreachable ? "packages.catalog.unreachable" : "packages.catalog.emptyTitle")}
      action={unreachable && retry}
    >
      {catalogPage && (
        <Trans
          i18nKey="packages.catalog.emptyHint"
          values={{ address: catalogPage.replace(/^https?:\/\//, "") }}
          components={{ site: <LinkButton onClick={() => openExternal(catalogPage)} /> }}
        />
      )}
    </EmptyState>
  );
}

export const CatalogTab = memo(function CatalogTab({ catalogPage }: { catalogPage: string | undefined }) {
  const { t } = useTranslation();
  const catalog = useAppStore((state) => state.catalogPackages);
  const loading = useAppStore((state) => state.catalogLoading);
  const installed = useAppStore((state) => state.installedPackages);
  const [query, setQuery] = useState("");
  const found = useMemo(() => filterCatalog(catalog, query), [catalog, query]);
  // Matched by name, not by source. The set spares each row a walk through the installed list.
  const installedNames = useMemo(() => new Set(installed.map(({ name }) => name)), [installed]);

  // Called as a plain function. Used as a component, it would be a new type at each render, and
  // the rows would be remounted at each keystroke, losing their busy state.
  function results() {
    // Comes first, because a catalogue that is still empty while it loads would otherwise be
    // reported as unreachable.
    if (loading) return <EmptyState action={<Spinner label={t("common.loading")} />} />;
    // The full catalogue's length tells the two cases apart: no match among 300 packages is a
    // fruitless search, no match among 0 is a failed load.
    if (found.length === 0)
      return <NothingFound catalogPage={catalogPage} unreachable={catalog.length === 0} />;
    return (
      <>
        <Items roomy>
          {found.slice(0, CATALOG_RENDER_CAP).map((entry) => (
            <CatalogRow key={entry.name} entry={entry} installed={installedNames.has(entry.name)} />
          ))}
        </Items>
        {found.length > CATALOG_RENDER_CAP && (
          <p className="small quiet mt-3 text-center">
            {t("packages.catalog.resultsCap", { shown: CATALOG_RENDER_CAP, total: found.length })}
          </p>
        )}
      </>
    );
  }

  return (
    <>
      <Field
        short
        icon={Search}
        className="mb-2"
        aria-label={t("packages.catalog.searchPlaceholder")}
        placeholder={t("packages.catalog.searchPlaceholder")}
        spellCheck={false}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
      {results()}
    </>
  );
});
