/*
 * Declares the requests about packages, the TypeSafe key and skill, the list of skills and the MCP
 * servers. Each entry ties a channel name to its argument checks and to a reply type that only the
 * compiler sees.
 */
import { text, textIfAny } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type {
  CatalogPackage,
  InstalledPackage,
  McpServerInfo,
  OruCliResult,
  PackageSites,
  PackageUpdate,
  SkillInfo,
} from "./types";
import type { TypeSafeSaveKeyResult, TypeSafeStatus } from "./typesafe";

/**
 * Changes to packages share one reply type, whether they concern a single package or, with
 * `updateAll`, no named one.
 */
export const packagesChannels = {
  listInstalled: request("package:list-installed").returns<InstalledPackage[]>(),
  install: request("package:install", text("packageSpec")).returns<OruCliResult>(),
  remove: request("package:remove", text("packageSpec")).returns<OruCliResult>(),
  update: request("package:update", text("packageSpec")).returns<OruCliResult>(),
  updateAll: request("package:update-all").returns<OruCliResult>(),
  checkUpdates: request("package:check-updates").returns<PackageUpdate[]>(),
  fetchCatalog: request("package:catalog-fetch", textIfAny).returns<CatalogPackage[]>(),
  sites: request("package:sites").returns<PackageSites>(),
};

/**
 * With `catch`, a key that is no string becomes an empty one instead of failing the check, so the
 * handler still gets the request. The requests that clear the key or change the skill reply with
 * the same type as `status`.
 */
export const typesafeChannels = {
  status: request("typesafe:status").returns<TypeSafeStatus>(),
  saveKey: request("typesafe:save-key", z.string().catch("")).returns<TypeSafeSaveKeyResult>(),
  clearKey: request("typesafe:clear-key").returns<TypeSafeStatus>(),
  installSkill: request("typesafe:install-skill").returns<TypeSafeStatus>(),
  removeSkill: request("typesafe:remove-skill").returns<TypeSafeStatus>(),
};

/**
 * `read` depends on `list`, so a path should be passed on exactly as it was listed.
 */
export const skillsChannels = {
  list: request("skills:list").returns<SkillInfo[]>(),
  /** Null unless `list` gives this very path, and it is a text file. */
  read: request("skills:read", text("path")).returns<string | null>(),
};

export const mcpServersChannels = {
  list: request("mcp:servers-list").returns<McpServerInfo[]>(),
};
