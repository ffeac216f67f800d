/*
 * Describes a bridge as plain data, leaving out the channels' argument schemas.
 */
import type { Channel } from "./declare";

export type GroupLayout = Record<string, Pick<Channel, "kind" | "name">>;

export interface BridgeLayout {
  groups: Record<string, GroupLayout>;
  listeners: GroupLayout;
  menuActions: string[];
}
