/*
 * Declares the menu's events, none with a payload, and derives from their names the actions an
 * entry may have.
 */
import { event } from "@shared/ipc/declare";

export const menuEvents = [
  event("menu:new-session").carries<undefined>(),
  event("menu:close-session").carries<undefined>(),
  event("menu:new-workspace").carries<undefined>(),
  event("menu:open-project").carries<undefined>(),
];

export type MenuAction = (typeof menuEvents)[number]["name"];
