import type { InstalledPackage, OruCliResult, PackageUpdate } from "@shared/packages/types";

/** How one kind of engine keeps its packages. `cwd` is the project. Only the engine's own tool ever writes. */
export interface EnginePackages {
  /** Empty when it can't be read. */
  listInstalledPackages(cwd: string): Promise<InstalledPackage[]>;
  checkPackageUpdates(cwd: string): Promise<PackageUpdate[]>;
  /** Whether the engine's own list names this source, which may be a folder, a range or an address with "#". */
  isListed(source: string, cwd: string): Promise<boolean>;
  installPackage(spec: string, cwd: string): Promise<OruCliResult>;
  removePackage(spec: string, cwd: string): Promise<OruCliResult>;
  updatePackage(spec: string, cwd: string): Promise<OruCliResult>;
  updateAllPackages(cwd: string): Promise<OruCliResult>;
}
