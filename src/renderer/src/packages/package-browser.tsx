/*
 * Puts the packages view together: a head that stays in place above one of three tabs. The lists
 * live in the app store, so the tabs, the counts on their labels and the install bar share them
 * without passing them around. Installed packages, skills and updates are requested through the
 * engine load, but the catalogue only when its tab is first opened.
 */
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { Tabs } from "@renderer/kit/tabs";
import { ToolHead, ToolPage } from "@renderer/kit/tool-page";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useAppStore } from "@renderer/store/app-store";
import type { PackageSites } from "@shared/packages/types";
import { Package, Puzzle, Store, X } from "lucide-react";
import { type ReactNode, useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { CatalogTab } from "./catalog-tab";
import { InstallBar } from "./install-bar";
import { InstalledTab } from "./installed-tab";
import styles from "./package-browser.module.css";
import { PluginTrust } from "./plugin-trust";
import { SkillsTab } from "./skills-tab";
import { useEngineLoad } from "./use-engine-load";

type Tab = "installed" | "catalog" | "skills";

/**
 * Starts the three loads side by side and waits for none; the outcome is read from the store.
 */
function loadLists(): void {
  const { loadInstalledPackages, loadSkills, checkPackageUpdates } = useAppStore.getState();
  void loadInstalledPackages();
  void loadSkills();
  void checkPackageUpdates();
}

function ActionNotice() {
  const { t } = useTranslation();
  const notification = useAppStore((state) => state.packageNotification);
  const dismiss = useAppStore((state) => state.clearPackageNotification);
  if (!notification) return null;
  return (
    <Notice
      slim
      variant={notification.type === "success" ? "good" : "bad"}
      className="mt-3"
      action={<IconButton size="short" icon={X} label={t("common.dismiss")} onClick={dismiss} />}
    >
      <span className={styles.output} tabIndex={notification.type === "error" ? 0 : undefined}>
        {notification.message}
      </span>
    </Notice>
  );
}

/** An install or an update that is done takes its button away; the keyboard goes on in the same row. */
function TabPage({ scrolls, children }: { scrolls: boolean; children: ReactNode }) {
  const page = useRef<HTMLDivElement>(null);
  // Buttons that act on a package by name carry it in data-package, which is how the row is found
  // again after the focused button has gone.
  useKeptFocus(page, ({ dataset }) => {
    // The escape keeps a quote or backslash in a name from breaking the selector. Disabled buttons
    // are passed over, such as the npm button while its address is unknown; with no match the page
    // itself takes the focus.
    const row = `button[data-package="${CSS.escape(dataset.package ?? "")}"]:enabled`;
    return page.current?.querySelector<HTMLElement>(row) ?? page.current;
  });
  // With -1 the page is no tab stop but can still be focused from code, which the fallback above
  // depends on.
  return (
    <ToolPage ref={page} className="pt-3" tabIndex={scrolls ? 0 : -1}>
      {children}
    </ToolPage>
  );
}

export function PackageBrowser() {
  const { t } = useTranslation();
  const packageCount = useAppStore((state) => state.installedPackages.length);
  const skillCount = useAppStore((state) => state.installedSkills.length);
  const [tab, setTab] = useState<Tab>("installed");
  const [sites, setSites] = useState<PackageSites>();
  // A ref, since nothing drawn depends on it. It isn't reset, so after a failed load coming back
  // to the tab doesn't load again; the tab's retry button does.
  const catalogRequested = useRef(false);

  useEngineLoad(loadLists);
  // A failure is swallowed and leaves the sites undefined; the tabs then do without the addresses.
  useEffect(() => void oruDesktop.packages.sites().then(setSites, () => {}), []);

  function show(next: Tab) {
    setTab(next);
    if (next !== "catalog" || catalogRequested.current) return;
    // Set before the load starts, so that switching away and back while it runs doesn't start a
    // second one.
    catalogRequested.current = true;
    void useAppStore.getState().loadCatalog();
  }

  // A count of 0 is passed as undefined, so that the label shows no number. The key gives each tab
  // a fresh page element, so that none takes over the scroll position of the one before.
  return (
    <Tabs
      className={styles.browser}
      label={t("packages.title")}
      value={tab}
      onChange={show}
      tabs={[
        {
          value: "installed",
          label: t("packages.tabs.installed"),
          icon: Package,
          count: packageCount || undefined,
        },
        { value: "catalog", label: t("packages.tabs.catalog"), icon: Store },
        { value: "skills", label: t("common.skills"), icon: Puzzle, count: skillCount || undefined },
      ]}
      // It stays in view, so that the outcome of an action far down a list is seen.
      head={(tabs) => (
        <div className="flex-none">
          <ToolPage className="pb-3">
            <ToolHead icon={Package} title={t("packages.title")}>
              {tabs}
            </ToolHead>
            <InstallBar />
            <PluginTrust />
            <ActionNotice />
          </ToolPage>
        </div>
      )}
    >
      {/* The skills hold no control that would let the keyboard scroll them. */}
      <TabPage key={tab} scrolls={tab === "skills"}>
        {tab === "installed" && <InstalledTab packagePages={sites?.packagePages} />}
        {tab === "catalog" && <CatalogTab catalogPage={sites?.catalog} />}
        {tab === "skills" && <SkillsTab />}
      </TabPage>
    </Tabs>
  );
}
