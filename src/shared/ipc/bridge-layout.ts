import { type MenuAction, menuEvents } from "@shared/app/channels";
import type { Channel } from "./declare";
import { CHANNEL_GROUPS, TOP_LEVEL_EVENTS } from "./ipc-contracts";

export type GroupLayout = Record<string, Pick<Channel, "kind" | "name">>;

export interface BridgeLayout {
  groups: Record<string, GroupLayout>;
  listeners: GroupLayout;
  menuActions: MenuAction[];
}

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
