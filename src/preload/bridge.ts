/*
 * Builds the frozen object through which page code talks to the host. The layout is plain data
 * that tells for each member whether it is a request, a message or an event, and `mirror` turns
 * these entries into functions over the link. Members whose arguments or payloads need another
 * shape are written by hand and laid over the mirrored ones.
 */
import type { MenuAction } from "@shared/app/channels";
import type { OruDesktop, ShapedMembers } from "@shared/bridge/oru-desktop";
import type { BridgeLayout, GroupLayout } from "@shared/ipc/layout";
import type { Unsubscribe } from "@shared/util/emitter";
import { notebookMembers } from "./notebooks";

/** The line to the host. Calls, messages and events keep their order on it. */
export interface HostLink {
  /**
   * Handed on detached from its link, so an implementation must not rely on `this`.
   */
  invoke(channel: string, args: unknown[]): Promise<unknown>;
  send(channel: string, args: unknown[]): void;
  subscribe(channel: string, listener: (payload: unknown) => void): Unsubscribe;
}

export type SystemFacts = ShapedMembers["system"];

/**
 * An entry `x: { kind: "request", name: "a:b" }` becomes a function whose call `x(1, 2)` runs
 * `link.invoke("a:b", [1, 2])`.
 */
function mirror(group: GroupLayout, link: HostLink): Record<string, unknown> {
  const member = {
    request:
      (name: string) =>
      (...args: unknown[]) =>
        link.invoke(name, args),
    message:
      (name: string) =>
      (...args: unknown[]) =>
        link.send(name, args),
    event: (name: string) => (callback: (payload: unknown) => void) => link.subscribe(name, callback),
  };
  return Object.fromEntries(Object.entries(group).map(([key, { kind, name }]) => [key, member[kind](name)]));
}

function shapedMembers(link: HostLink, system: SystemFacts): ShapedMembers {
  return {
    system,
    content: notebookMembers(link.invoke),
    terminal: {
      resize: async (workspaceId, cols, rows) => {
        await link.invoke("terminal:resize", [workspaceId, { cols, rows }]);
      },
    },
    ui: {
      // Types don't bind page code at run time, so the values are forced into shape: `(1,
      // undefined)` is sent as `[false, null]`.
      setEditorDirty: (dirty, fileName) =>
        link.send("ui:editor-dirty-set", [dirty === true, typeof fileName === "string" ? fileName : null]),
    },
    voice: { onShortcut: (callback) => link.subscribe("event:voice-shortcut", () => callback()) },
    zol: {
      onChanged: (callback) =>
        link.subscribe("zol:changed", (payload) => {
          // A bare string is the workspace id alone and counts as a connection change, as does an
          // object with any reason but "content".
          if (typeof payload === "string") return callback(payload, "connection");
          const { workspaceId, reason } = payload as { workspaceId: string; reason?: string };
          callback(workspaceId, reason === "content" ? "content" : "connection");
        }),
    },
  };
}

export function createBridge(layout: BridgeLayout, link: HostLink, system: SystemFacts): OruDesktop {
  const shaped: Record<string, object> = { ...shapedMembers(link, system) };
  // Spread last, a handwritten member wins over a mirrored one of the same key. A shaped group
  // that the layout doesn't name is left out.
  const groups = Object.entries(layout.groups).map(([name, group]) => [
    name,
    Object.freeze({ ...mirror(group, link), ...shaped[name] }),
  ]);
  return Object.freeze({
    ...Object.fromEntries(groups),
    ...mirror(layout.listeners, link),
    onMenuAction(callback: (action: MenuAction) => void) {
      const undos = layout.menuActions.map((action) =>
        link.subscribe(action, () => callback(action as MenuAction)),
      );
      // Each action has a subscription of its own, so one undo has to end them all.
      return () => {
        for (const undo of undos) undo();
      };
    },
  });
}
