import { text, textIfAny } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { DialogReply, Reply } from "@shared/ipc/reply";
import { z } from "zod";
import type { ThemeEntry, ThemeFile, ThemeKind } from "./theme-file";

export interface UserThemeListing {
  themes: ThemeEntry[];
  /** In English, one for each file or folder that could not be used. */
  warnings: string[];
}

export interface ThemeGalleryEntry {
  name: string;
  kind: ThemeKind;
  /** Where its file is; also what tells one entry from another. */
  url: string;
  /** A copy for the preview, when the index has a valid one. */
  theme?: ThemeFile;
  author?: string;
  description?: string;
  screenshotUrl?: string;
}

/** The handlers validate it, in the interface language. */
const themeFile = z.custom<ThemeFile>();

export const themesChannels = {
  list: request("themes:list").returns<UserThemeListing>(),
  save: request("themes:save", themeFile, text("existingId").optional()).returns<{
    id: string;
  }>(),
  delete: request("themes:delete", text("id")).returns<void>(),
  installFromUrl: request("themes:install-from-url", text("url")).returns<Reply<{ theme: ThemeEntry }>>(),
  export: request("themes:export", themeFile).returns<DialogReply>(),
  import: request("themes:import").returns<DialogReply<{ theme: ThemeEntry }>>(),
  gallery: request("themes:gallery-list").returns<Reply<{ themes: ThemeGalleryEntry[] }>>(),
  galleryImage: request("themes:gallery-image", textIfAny).returns<Reply<{ dataUri: string }>>(),
  setWindowBackground: request("themes:set-window-background", z.string().catch("")).returns<void>(),
};
