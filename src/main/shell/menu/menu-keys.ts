import { chordOfItem, isWindowRole, type WindowRole } from "@shared/shell/menu-roles";
import type { Menu } from "../window-types";

/** `key` is the chord that was pressed, or the id of the item that was chosen in the page. */
export function runMenuKey(menus: Menu[], key: string, roles: Record<WindowRole, () => void>): void {
  const item = menus
    .flatMap((menu) => menu.items)
    .filter((other) => "label" in other)
    .find((other) => other.id === key || chordOfItem(other, process.platform) === key);
  if (!item) return;
  if ("click" in item) item.click();
  else if (isWindowRole(item.role)) roles[item.role]();
}
