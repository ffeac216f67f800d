import { text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";

export const packagesChannels = {
  listInstalled: request("package:list-installed").returns<unknown>(),
  install: request("package:install", text("spec")).returns<unknown>(),
  remove: request("package:remove", text("spec")).returns<unknown>(),
  update: request("package:update", text("spec")).returns<unknown>(),
  updateAll: request("package:update-all").returns<unknown>(),
  checkUpdates: request("package:check-updates").returns<unknown>(),
  fetchCatalog: request("package:catalog-fetch", text("query")).returns<unknown>(),
};

export const typesafeChannels = {
  status: request("typesafe:status").returns<unknown>(),
  saveKey: request("typesafe:save-key", text("key")).returns<unknown>(),
  clearKey: request("typesafe:clear-key").returns<unknown>(),
  installSkill: request("typesafe:install-skill").returns<unknown>(),
  removeSkill: request("typesafe:remove-skill").returns<unknown>(),
};

export const skillsChannels = {
  list: request("skills:list").returns<unknown>(),
};

export const mcpServersChannels = {
  list: request("mcp:servers-list").returns<unknown>(),
};
