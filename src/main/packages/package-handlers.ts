/*
 * Connects the package requests to the package implementation of the active engine. Requests about
 * installed packages first settle the folder and engine; those that name a spec must also pass a
 * check before the engine's code sees it. The catalogue and the site addresses depend on neither
 * folder nor engine.
 */
import { outsideAddress } from "@main/util/outside-addresses";
import { activeEngineKind } from "@main/workspaces/active-engine";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { t } from "@shared/i18n/translate";
import { isValidPackageSpec } from "@shared/packages/package-spec";
import type { EnginePackages } from "./engine-packages";
import { oruPackages } from "./oru-packages";
import { fetchPackageCatalog } from "./package-catalog";
import { quonPackages } from "./quon-packages";

/**
 * The Record type makes the compiler demand an entry for every engine kind.
 */
const PACKAGES_OF: Record<AgentEngineKind, EnginePackages> = { oru: oruPackages, quon: quonPackages };

export function registerPackageHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  /** Folder and engine are those of the call's arrival, whatever becomes active while it runs. */
  async function onActive<Result>(work: (packages: EnginePackages, cwd: string) => Promise<Result>) {
    // Read before the await on the next line, so a switch of workspace in between can't redirect
    // the work. With no active workspace, the process's own folder is used.
    const cwd = workspaceManager.getActiveWorkspace()?.path ?? process.cwd();
    return work(PACKAGES_OF[await activeEngineKind(workspaceManager)], cwd);
  }

  const withSpec = (action: "installPackage" | "removePackage" | "updatePackage") => (spec: string) =>
    onActive(async (packages, cwd) => {
      // A cloned project can list what it likes, so nothing that reads as an option.
      const isListed = () =>
        action !== "installPackage" && !spec.startsWith("-") && packages.isListed(spec, cwd);
      // The listing is consulted only when the spec is invalid, so a valid one costs no lookup. It
      // lets a user remove or update an oddly written entry that is already there, but a new
      // install must have a valid spec. A spec such as "-x" can't get through by being listed.
      if (!isValidPackageSpec(spec) && !(await isListed())) throw new Error(t("errors.packages.invalidSpec"));
      return packages[action](spec, cwd);
    });

  handle("package:list-installed", () => onActive((packages, cwd) => packages.listInstalledPackages(cwd)));
  handle("package:install", withSpec("installPackage"));
  handle("package:remove", withSpec("removePackage"));
  handle("package:update", withSpec("updatePackage"));
  handle("package:update-all", () => onActive((packages, cwd) => packages.updateAllPackages(cwd)));
  handle("package:check-updates", () => onActive((packages, cwd) => packages.checkPackageUpdates(cwd)));
  handle("package:catalog-fetch", fetchPackageCatalog);
  handle("package:sites", () => ({
    catalog: outsideAddress("packageCatalog"),
    packagePages: outsideAddress("packagePages"),
  }));
}
