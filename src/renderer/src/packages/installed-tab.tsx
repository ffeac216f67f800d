/*
 * Lists the installed packages with their updates and the buttons to open, update or remove them.
 * Packages and updates are two lists in the store, joined here by source. Updates and removals are
 * sent back to the store by source as well, while the npm page is found by name. The rows keep no
 * state of their own, so they change only when the store's data does.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { EmptyState } from "@renderer/kit/empty-state";
import { IconButton } from "@renderer/kit/icon-button";
import { Item, Items } from "@renderer/kit/item";
import { Spinner } from "@renderer/kit/spinner";
import { useAppStore } from "@renderer/store/app-store";
import { openExternal } from "@renderer/util/open-external";
import type { InstalledPackage, PackageUpdate } from "@shared/packages/types";
import { CircleArrowUp, ExternalLink, Package, RefreshCw, Trash2 } from "lucide-react";
import { memo, useMemo } from "react";
import { useTranslation } from "react-i18next";

/**
 * The getter itself, not a snapshot: each store() in a handler reads the state of that moment and
 * subscribes to nothing.
 */
const store = useAppStore.getState;

interface RowProps {
  installed: InstalledPackage;
  /**
   * Undefined when no update is known for the source; the row then has neither the version arrow
   * nor the update button.
   */
  update: PackageUpdate | undefined;
  /**
   * The address that a slash and the package's name are added to. The npm button stays disabled
   * until it is known.
   */
  packagePages: string | undefined;
}

function InstalledRow({ installed: { name, source, type, version }, update, packagePages }: RowProps) {
  const { t } = useTranslation();
  return (
    <Item
      title={name}
      beside={
        <>
          {version && <span className="small quiet figures cut">v{version}</span>}
          <Badge>{t(`packages.type.${type}`)}</Badge>
          {update && (
            <span className="small warn figures flex-none">
              {t("packages.installed.versionUpdateArrow", {
                from: update.installedVersion,
                to: update.latestVersion,
              })}
            </span>
          )}
        </>
      }
      actions={
        <div className="lineup close">
          {update && (
            <IconButton
              size="short"
              icon={CircleArrowUp}
              label={t("packages.installed.updatePackageAria", { name })}
              tooltip={t("packages.installed.updateToVersion", { version: update.latestVersion })}
              data-package={name}
              onClick={() => store().updatePackage(source)}
            />
          )}
          <IconButton
            size="short"
            icon={ExternalLink}
            label={t("packages.viewOnNpm")}
            data-package={name}
            disabled={!packagePages}
            onClick={() => openExternal(`${packagePages}/${name}`)}
          />
          <IconButton
            size="short"
            icon={Trash2}
            label={t("packages.installed.removeButton")}
            onClick={() => store().removePackage(source)}
          />
        </div>
      }
    >
      <span className="code small quiet cut">{source}</span>
    </Item>
  );
}

export const InstalledTab = memo(function InstalledTab({ packagePages }: Pick<RowProps, "packagePages">) {
  const { t } = useTranslation();
  const packages = useAppStore((state) => state.installedPackages);
  const packageUpdates = useAppStore((state) => state.packageUpdates);
  const loading = useAppStore((state) => state.packageLoading);
  const checking = useAppStore((state) => state.packageUpdatesChecking);
  // Keyed by source for the lookups below. If a source came twice among the updates, the later one
  // would win.
  const updates = useMemo(
    () => new Map(packageUpdates.map((update) => [update.source, update])),
    [packageUpdates],
  );

  // Stands before the test for an empty list, so that a list still being loaded isn't announced as
  // empty. It replaces the whole tab, toolbar included.
  if (loading) return <EmptyState action={<Spinner label={t("common.loading")} />} />;
  if (packages.length === 0) {
    return (
      <EmptyState icon={Package} title={t("packages.installed.emptyTitle")}>
        {t("packages.installed.emptyHint")}
      </EmptyState>
    );
  }

  // Counts rows, not updates. With the sources a, a and b and an update for a alone, the count is
  // 2; an update whose source isn't in the list counts for nothing.
  const count = packages.filter(({ source }) => updates.has(source)).length;
  // The live region stays mounted while its text changes, so that screen readers can announce it.
  // A running check takes precedence over the count, and a count of 0 leaves the region empty.
  return (
    <>
      <div className="lineup">
        <span className="fill soft" aria-live="polite">
          {checking
            ? t("packages.installed.checkingUpdates")
            : count > 0 && t("packages.installed.updatesAvailable", { count })}
        </span>
        <IconButton
          size="short"
          icon={RefreshCw}
          label={t("packages.installed.checkUpdatesButton")}
          busy={checking}
          onClick={() => store().checkPackageUpdates()}
        />
        <Button size="short" onClick={() => store().updateAllPackages()}>
          {t("packages.installed.updateAllButton")}
        </Button>
      </div>
      <Items roomy>
        {packages.map((installed, index) => (
          // A source can stand in both of Oru's settings files.
          <InstalledRow
            key={`${installed.source} ${index}`}
            installed={installed}
            update={updates.get(installed.source)}
            packagePages={packagePages}
          />
        ))}
      </Items>
    </>
  );
});
