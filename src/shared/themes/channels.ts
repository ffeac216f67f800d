import { text, unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type { ThemeEntry, ThemeFile } from "./theme-file";

export interface UserThemeListing {
  themes: ThemeEntry[];
  /** In English, one for each file or folder that could not be used. */
  warnings: string[];
}

export const themesChannels = {
  list: request("themes:list").returns<UserThemeListing>(),
  save: request("themes:save", z.custom<ThemeFile>(), text("existingId").optional()).returns<{
    id: string;
  }>(),
  delete: request("themes:delete", text("id")).returns<void>(),
  installFromUrl: request("themes:install-from-url", text("url")).returns<unknown>(),
  export: request("themes:export", unchecked).returns<unknown>(),
  import: request("themes:import").returns<unknown>(),
  gallery: request("themes:gallery-list").returns<unknown>(),
  galleryImage: request("themes:gallery-image", text("url")).returns<unknown>(),
  setWindowBackground: request("themes:set-window-background", z.string().catch("")).returns<void>(),
};
