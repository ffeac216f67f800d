import { text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type {
  CatalogPackage,
  InstalledPackage,
  McpServerInfo,
  OruCliResult,
  PackageUpdate,
  SkillInfo,
} from "./types";

export const packagesChannels = {
  listInstalled: request("package:list-installed").returns<InstalledPackage[]>(),
  install: request("package:install", text("spec")).returns<OruCliResult>(),
  remove: request("package:remove", text("spec")).returns<OruCliResult>(),
  update: request("package:update", text("spec")).returns<OruCliResult>(),
  updateAll: request("package:update-all").returns<OruCliResult>(),
  checkUpdates: request("package:check-updates").returns<PackageUpdate[]>(),
  fetchCatalog: request("package:catalog-fetch", z.string().optional().catch(undefined)).returns<
    CatalogPackage[]
  >(),
};

export const typesafeChannels = {
  status: request("typesafe:status").returns<unknown>(),
  saveKey: request("typesafe:save-key", text("key")).returns<unknown>(),
  clearKey: request("typesafe:clear-key").returns<unknown>(),
  installSkill: request("typesafe:install-skill").returns<unknown>(),
  removeSkill: request("typesafe:remove-skill").returns<unknown>(),
};

export const skillsChannels = {
  list: request("skills:list").returns<SkillInfo[]>(),
};

export const mcpServersChannels = {
  list: request("mcp:servers-list").returns<McpServerInfo[]>(),
};
