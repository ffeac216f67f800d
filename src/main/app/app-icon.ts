import { resourcePath } from "@main/util/installation";

export function getAppIconPath(): string {
  return resourcePath("icons", "icon.png");
}
