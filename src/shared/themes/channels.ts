import { text, unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";

export const themesChannels = {
  list: request("themes:list").returns<unknown>(),
  save: request("themes:save", unchecked, unchecked).returns<unknown>(),
  delete: request("themes:delete", text("id")).returns<unknown>(),
  installFromUrl: request("themes:install-from-url", text("url")).returns<unknown>(),
  export: request("themes:export", unchecked).returns<unknown>(),
  import: request("themes:import").returns<unknown>(),
  gallery: request("themes:gallery-list").returns<unknown>(),
  galleryImage: request("themes:gallery-image", text("url")).returns<unknown>(),
  setWindowBackground: request("themes:set-window-background", text("color")).returns<unknown>(),
};
