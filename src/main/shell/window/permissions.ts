import type { Protocol } from "devtools-protocol";
import type { Tab } from "../browser/tab";
import { APP_ORIGIN } from "../renderer-origin";
import type { PagePermission } from "../window-types";

const GRANTS: Record<PagePermission, Protocol.Browser.PermissionType[]> = {
  microphone: ["audioCapture"],
  "clipboard-read": ["clipboardReadWrite"],
  "clipboard-sanitized-write": ["clipboardSanitizedWrite"],
  notifications: ["notifications"],
  // A top page needs no leave for it, and no preview's frame is given any.
  fullscreen: [],
};

/** The browser refuses whatever is not in the list, without a prompt. */
export function grantPermissions({ browser }: Tab, permissions: PagePermission[]): Promise<unknown> {
  return browser.session.send("Browser.grantPermissions", {
    origin: APP_ORIGIN,
    permissions: permissions.flatMap((permission) => GRANTS[permission]),
  });
}
