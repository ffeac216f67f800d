import { menuEvents } from "@shared/app/channels";
import type { Channel } from "@shared/ipc/declare";
import type { BridgeLayout } from "@shared/ipc/layout";
import { CHANNEL_GROUPS, TOP_LEVEL_EVENTS } from "./ipc-contracts";

const mapValues = <From, To>(source: Record<string, From>, map: (value: From) => To) =>
  Object.fromEntries(Object.entries(source).map(([key, value]) => [key, map(value)]));

const groupLayout = (group: Record<string, Channel>) =>
  mapValues(group, ({ kind, name }) => ({ kind, name }));

/** The channel table as plain data. The host hands it to the page, so the bridge loads no schemas. */
export const BRIDGE_LAYOUT: BridgeLayout = {
  groups: mapValues(CHANNEL_GROUPS, groupLayout),
  listeners: groupLayout(TOP_LEVEL_EVENTS),
  menuActions: menuEvents.map(({ name }) => name),
};
