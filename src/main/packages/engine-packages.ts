import type { InstalledPackage, OruCliResult, PackageUpdate } from "@shared/packages/types";

/** How one kind of engine keeps its packages. `cwd` is the project. Only the engine's own tool ever writes. */
export interface EnginePackages {
  /** Empty when it can't be read. */
  listInstalledPackages(cwd: string): Promise<InstalledPackage[]>;
  checkPackageUpdates(cwd: string): Promise<PackageUpdate[]>;
  installPackage(spec: string, cwd: string): Promise<OruCliResult>;
  removePackage(spec: string, cwd: string): Promise<OruCliResult>;
  updatePackage(spec: string, cwd: string): Promise<OruCliResult>;
  updateAllPackages(cwd: string): Promise<OruCliResult>;
}
