import type { I18nEnvironment } from "@shared/i18n/languages";
import { request } from "@shared/ipc/declare";
import { isObject } from "@shared/util/guards";
import { z } from "zod";
import type { AppSettings } from "./default-settings";

// Values are stored as they come, unknown keys too; they are checked on every load.
const settingsChange = z.custom<Partial<AppSettings>>(isObject, { error: "settings must be an object" });

export const settingsChannels = {
  getAll: request("settings:get-all").returns<AppSettings>(),
  save: request("settings:save", settingsChange).returns<AppSettings>(),
};

export const i18nChannels = {
  getEnvironment: request("i18n:get-environment").returns<I18nEnvironment>(),
};
