import { resourcePath } from "./installation";

export function getAppIconPath(): string {
  return resourcePath("icons", "icon.png");
}
