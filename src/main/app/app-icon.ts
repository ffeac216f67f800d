import { join } from "node:path";
import { APP_ROOT } from "@main/util/installation";

/** Not the one of this build: a login entry names it for longer than that is kept. */
export function getAppIconPath(): string {
  return join(APP_ROOT, "resources", "icons", "icon.png");
}
