/*
 * Derives the type of the object through which the page reaches the host from the channel groups,
 * and adds nothing at runtime. Each channel becomes a function whose form depends on its kind, and
 * each group an object of such functions. Where a group has handwritten members, these take the
 * place of the derived ones of the same name, and the rest stay derived.
 */
import type { MenuAction } from "@shared/app/channels";
import type { ContentCommand } from "@shared/content/content-command";
import type { ContentSnapshot } from "@shared/content/types";
import type { CallerArgs, EventChannel, MessageChannel, RequestChannel } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { Unsubscribe } from "@shared/util/emitter";
import type { CHANNEL_GROUPS, TOP_LEVEL_EVENTS } from "./ipc-contracts";

/**
 * For example, `copilot:forget` becomes a function that promises a CopilotSnapshot, and
 * `copilot:changed` one that takes a callback for snapshots and returns the means to unsubscribe.
 */
type Member<Channel> =
  Channel extends RequestChannel<string, infer Args, infer Reply>
    ? (...args: CallerArgs<Args>) => Promise<Reply>
    : Channel extends MessageChannel<string, infer Args>
      ? (...args: CallerArgs<Args>) => void
      : Channel extends EventChannel<string, infer Payload>
        ? (callback: (payload: Payload) => void) => Unsubscribe
        : never;

type Group<Channels> = { readonly [Name in keyof Channels]: Member<Channels[Name]> };

type Notebook = Promise<IpcResult<ContentSnapshot>>;

/** They take the same as their channels, but for the marks of what the window holds. */
interface NotebookMembers {
  get(workspaceId: string): Notebook;
  command(workspaceId: string, command: ContentCommand): Notebook;
  import(workspaceId: string, subjectId: string | null): Notebook;
  importPage(workspaceId: string, parentId: string | null): Notebook;
  restore(workspaceId: string): Notebook;
}

/** The members that don't mirror their channel one to one, or have none. */
export interface ShapedMembers {
  content: NotebookMembers;
  terminal: { resize(workspaceId: string, cols: number, rows: number): Promise<void> };
  ui: { setEditorDirty(dirty: boolean, fileName: string | null): void };
  voice: { onShortcut(callback: () => void): Unsubscribe };
  zol: { onChanged(callback: (workspaceId: string, reason: "content" | "connection") => void): Unsubscribe };
  system: { getPathForFile(file: File): string; readonly platform: string };
}

type Groups = typeof CHANNEL_GROUPS;

/** The page's only way to the host: `window.oruDesktop`. */
export type OruDesktop = {
  /**
   * Omit has to come before the intersection: two function types joined by & act as overloads, so
   * the derived signature would stay callable beside the handwritten one.
   */
  readonly [Name in keyof Groups]: Name extends keyof ShapedMembers
    ? Omit<Group<Groups[Name]>, keyof ShapedMembers[Name]> & ShapedMembers[Name]
    : Group<Groups[Name]>;
} & Group<typeof TOP_LEVEL_EVENTS> & { onMenuAction(callback: (action: MenuAction) => void): Unsubscribe };
