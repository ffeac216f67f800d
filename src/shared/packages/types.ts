/** A refusal is a result too, with the reason in `output`. */
export interface OruCliResult {
  success: boolean;
  output: string;
}

export interface CatalogPackage {
  name: string;
  description: string;
  author: string;
  /** "extension", "skill", "prompt", "theme", "package" or whatever else the catalogue says. */
  type: string;
  downloads: number;
  downloadsDisplay: string;
  /** ISO 8601; empty when unknown. */
  updatedAt: string;
  npmUrl: string | null;
  repoUrl: string | null;
  /** The spec that installs it. */
  installCommand: string;
}

/** The web pages that the package browser links to. */
export interface PackageSites {
  catalog: string;
  /** Followed by "/" and a package's name. */
  packagePages: string;
}

export interface InstalledPackage {
  name: string;
  source: string;
  type: "package";
  version: string | null;
  path: string;
  /** Oru packages only. */
  scope?: "global" | "project";
}

export interface PackageUpdate {
  /** The `source` of the installed package it belongs to. */
  source: string;
  installedVersion: string;
  latestVersion: string;
}

export interface SkillInfo {
  name: string;
  description: string;
  /** The skill's file, or "rpc:" and the name for one that only the engine's catalogue knows. */
  path: string;
  source: "project" | "global" | "package" | "cli";
  enabled: boolean;
}

export interface McpServerInfo {
  name: string;
  command: string;
  args: string[];
  /** Only the names: the values are often secrets, and stay in the host. */
  env: Record<string, null>;
  source: "global" | "project";
  status: "configured";
}
