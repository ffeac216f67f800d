/*
 * Answers the desktop panel's calls for a one-level menu and passes clicks back to the items.
 * Layout, properties and clicks are worked out at the moment of a call from the shared `items` and
 * `revision`, so nothing needs rebuilding when the menu changes. The returned function swaps the
 * array and announces a new revision.
 */
import { Variant } from "@jellybrick/dbus-next";
import type { TrayMenuItem } from "../../desktop-types";
import { propertyMethods } from "./properties";
import type { Service, SessionBus } from "./session-bus";

export const TRAY_MENU: Service = { name: "com.canonical.dbusmenu", path: "/MenuBar" };
/** The items are numbered from 1. */
const ROOT_ID = 0;

/**
 * No item stands for the root, which is described as a container of children.
 */
function describe(item: TrayMenuItem | undefined): Record<string, Variant> {
  if (!item) return { "children-display": new Variant("s", "submenu") };
  if ("type" in item) return { type: new Variant("s", "separator") };
  // A single underscore would mark the next letter as a key.
  return { label: new Variant("s", item.label.replaceAll("_", "__")) };
}

/** Publishes the menu that the desktop's panel draws; returns how to replace its items. */
export function serveTrayMenu(bus: SessionBus, initialItems: TrayMenuItem[]) {
  let items = initialItems;
  let revision = 1;
  const allIds = () => items.map((_, index) => index + 1);
  // Id 1 reads `items[0]`. The root's id 0 reads `items[-1]`, which is undefined, and so gets the
  // container's properties.
  const propertiesOf = (id: number) => describe(items[id - 1]);

  // Recursion ends after one level, because child ids start at 1 and only id 0 has children. Two
  // items give `[0, …, [child 1, child 2]]`, each child with an empty list.
  function layoutOf(id: number): unknown[] {
    const children =
      id === ROOT_ID ? allIds().map((child) => new Variant("(ia{sv}av)", layoutOf(child))) : [];
    return [id, propertiesOf(id), children];
  }

  function onEvent(id: number, kind: string): undefined {
    const item = items[id - 1];
    if (kind === "clicked" && item && "click" in item) item.click();
  }

  bus.serve(TRAY_MENU, {
    ...propertyMethods({
      Version: new Variant("u", 3),
      TextDirection: new Variant("s", "ltr"),
      Status: new Variant("s", "normal"),
      IconThemePath: new Variant("as", []),
    }),
    GetLayout: { returns: "u(ia{sv}av)", run: (id: number) => [revision, layoutOf(id)] },
    GetGroupProperties: {
      returns: "a(ia{sv})",
      // An empty request means every item; with three items it answers for 1, 2 and 3, without the
      // root. The outer brackets hold the single return value.
      run: (ids: number[]) => [(ids.length > 0 ? ids : allIds()).map((id) => [id, propertiesOf(id)])],
    },
    GetProperty: { returns: "v", run: (id: number, name: string) => [propertiesOf(id)[name]] },
    Event: { run: onEvent },
    EventGroup: {
      returns: "ai",
      run(events: [number, string][]) {
        for (const [id, kind] of events) onEvent(id, kind);
        return [[]];
      },
    },
    AboutToShow: { returns: "b", run: () => [false] },
    AboutToShowGroup: { returns: "aiai", run: () => [[], []] },
  });

  return (next: TrayMenuItem[]) => {
    items = next;
    // Raised before sending, so the signal and a later GetLayout carry the same number: the first
    // replacement announces 2.
    bus.emit(TRAY_MENU, "LayoutUpdated", "ui", [++revision, ROOT_ID]);
  };
}
