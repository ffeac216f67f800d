/*
 * Keeps the lists of packages, catalog, updates and skills in the store and runs the commands that
 * change packages. Reads go through quietly, so a failed one ends without a rejection, and most of
 * them use a stale guard so that an overtaken answer is dropped. Installs, removals and updates
 * all pass through runPackageMutation, which raises the loading flag, waits, reads the installed
 * list again and then posts one notification. Updates also check for further updates afterwards.
 */
import { t } from "@shared/i18n/translate";
import type {
  CatalogPackage,
  InstalledPackage,
  OruCliResult,
  PackageUpdate,
  SkillInfo,
} from "@shared/packages/types";
import { errorMessage } from "@shared/util/errors";
import { createStaleGuard } from "@shared/util/stale-guard";
import { quietly } from "../quietly";
import type { Store } from "../store";

interface PackageNotification {
  type: "success" | "error";
  message: string;
}

/** The engine's packages and skills. A failed read keeps the list that is held. */
export interface PackageSlice {
  installedPackages: InstalledPackage[];
  catalogPackages: CatalogPackage[];
  packageUpdates: PackageUpdate[];
  installedSkills: SkillInfo[];
  /** An install, a removal or an update is running. */
  packageLoading: boolean;
  catalogLoading: boolean;
  packageUpdatesChecking: boolean;
  packageNotification: PackageNotification | null;

  loadInstalledPackages(): Promise<void>;
  installPackage(spec: string): Promise<void>;
  removePackage(spec: string): Promise<void>;
  updatePackage(spec: string): Promise<void>;
  updateAllPackages(): Promise<void>;
  checkPackageUpdates(): Promise<void>;
  loadCatalog(): Promise<void>;
  clearPackageNotification(): void;
  loadSkills(): Promise<void>;
}

export const createPackageSlice = (store: Store): PackageSlice => {
  const { bridge, get, set } = store;
  // One guard for each kind of read, so that a new load of skills doesn't make a running load of
  // packages count as overtaken.
  const updateChecks = createStaleGuard();
  const packageLoads = createStaleGuard();
  const skillLoads = createStaleGuard();

  // The check also runs after a failed update, because runPackageMutation turns a failure into a
  // notification and doesn't reject.
  async function runUpdate(update: Promise<OruCliResult>, success: string) {
    await runPackageMutation(store, update, { success, failure: t("store.messages.updatePackageFailed") });
    await get().checkPackageUpdates();
  }

  return {
    installedPackages: [],
    catalogPackages: [],
    packageUpdates: [],
    installedSkills: [],
    packageLoading: false,
    catalogLoading: false,
    packageUpdatesChecking: false,
    packageNotification: null,

    async loadInstalledPackages() {
      const isLatest = packageLoads.begin();
      const installedPackages = await quietly(bridge.packages.listInstalled());
      // An empty list is still an answer and replaces the held one; only a failed read, which
      // gives undefined, leaves it.
      if (installedPackages && isLatest()) set({ installedPackages });
    },

    installPackage: (spec) =>
      runPackageMutation(store, bridge.packages.install(spec), {
        success: t("store.messages.installedPackage", { spec }),
        failure: t("store.messages.installFailed"),
      }),
    removePackage: (spec) =>
      runPackageMutation(store, bridge.packages.remove(spec), {
        success: t("store.messages.removedPackage", { spec }),
        failure: t("store.messages.removePackageFailed"),
      }),
    updatePackage: (spec) =>
      runUpdate(bridge.packages.update(spec), t("store.messages.updatedPackage", { spec })),
    updateAllPackages: () => runUpdate(bridge.packages.updateAll(), t("store.messages.updatedAllPackages")),

    async checkPackageUpdates() {
      const isLatest = updateChecks.begin();
      set({ packageUpdatesChecking: true });
      const updates = await quietly(bridge.packages.checkUpdates());
      // An overtaken check leaves the flag raised, since the later check is still running and will
      // lower it. The latest one lowers it after a failure too, and then keeps the held updates.
      if (isLatest()) set({ packageUpdates: updates ?? get().packageUpdates, packageUpdatesChecking: false });
    },

    async loadCatalog() {
      set({ catalogLoading: true });
      const catalog = await quietly(bridge.packages.fetchCatalog());
      // Empty when it could not be read.
      set({ catalogPackages: catalog?.length ? catalog : get().catalogPackages, catalogLoading: false });
    },

    clearPackageNotification: () => set({ packageNotification: null }),

    async loadSkills() {
      const isLatest = skillLoads.begin();
      const installedSkills = await quietly(bridge.skills.list());
      if (installedSkills && isLatest()) set({ installedSkills });
    },
  };
};

/**
 * The mutation is already running when it arrives here. Its failure, whether a rejection or a
 * result without success, ends as an error notification, so callers need no catch for it.
 */
async function runPackageMutation(
  { get, set }: Store,
  mutation: Promise<OruCliResult>,
  texts: { success: string; failure: string },
): Promise<void> {
  const notify = (type: PackageNotification["type"], message: string) => {
    // Of one that ended while this one ran.
    const other = get().packageNotification;
    // Joins both outcomes, and one error makes the whole an error: if a removal failed while an
    // install ran on to success, the notification has type "error" and both messages, the
    // removal's first.
    const packageNotification: PackageNotification = other
      ? { type: other.type === "error" ? "error" : type, message: `${other.message}\n${message}` }
      : { type, message };
    set({ packageNotification, packageLoading: false });
  };

  // Clearing the old notification first is what lets notify take one it finds later for the
  // outcome of an overlapping mutation.
  set({ packageLoading: true, packageNotification: null });
  try {
    const { success, output } = await mutation;
    // Also after a failure: an update of several packages can fail after changing some.
    await get().loadInstalledPackages();
    if (success) notify("success", texts.success);
    else notify("error", output || texts.failure);
  } catch (error) {
    notify("error", errorMessage(error));
  }
}
