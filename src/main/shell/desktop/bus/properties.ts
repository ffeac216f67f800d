import type { Variant } from "@jellybrick/dbus-next";
import type { Method } from "./session-bus";

/** The methods by which peers read an object's fixed properties. */
export function propertyMethods(properties: Record<string, Variant>): Record<string, Method> {
  return {
    Get: { returns: "v", run: (_interface: string, name: string) => [properties[name]] },
    GetAll: { returns: "a{sv}", run: () => [properties] },
  };
}
