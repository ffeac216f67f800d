import { answered } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { z } from "zod";
import type { CommandOf, ContentCommand } from "./content-command";
import type { SentSnapshot } from "./sent-snapshot";
import type {
  BacklinkList,
  ContentLibrary,
  ContentReadResult,
  ReferenceMatch,
  ReferenceResolution,
  RevisionEntry,
  WorkspaceSearchResult,
} from "./types";
import type { ContentReference } from "./workspace-references";

export interface ReferenceSearch {
  workspaceId: string;
  /** "workspace" adds what a workspace's own records offer. */
  scope: "local" | "all" | "workspace";
  query: string;
}

/** The id by which the application knows a workspace, or that of the personal space. */
const id = answered<string>();
const itemId = answered<string>();
/** The active workspace, when absent. */
const idIfAny = answered<string | undefined>();
/** The marks of the pages that the window holds. */
const held = z.array(z.string()).default([]);

export const contentChannels = {
  searchReferences: request("content:search-references", answered<ReferenceSearch>()).returns<
    IpcResult<ReferenceMatch[]>
  >(),
  searchWorkspace: request(
    "content:search-workspace",
    answered<{ workspaceId: string; query: string }>(),
  ).returns<IpcResult<WorkspaceSearchResult>>(),
  resolveReference: request("content:resolve-reference", answered<ContentReference>(), idIfAny).returns<
    IpcResult<ReferenceResolution>
  >(),
  backlinks: request("content:backlinks", answered<ContentReference>(), idIfAny).returns<
    IpcResult<BacklinkList>
  >(),
  library: request("content:library").returns<IpcResult<ContentLibrary>>(),
  /** Makes pages of the notes of older versions. One may be named, with the workspace that the user chose for it. */
  migrate: request("content:migrate", answered<string | undefined>(), answered<string | undefined>()).returns<
    IpcResult<ContentLibrary>
  >(),
  /** Makes a page from a template: source workspace, page and its revision, destination workspace, operation id. */
  fromTemplate: request(
    "content:from-template",
    id,
    itemId,
    answered<number>(),
    id,
    answered<string>(),
  ).returns<IpcResult<{ workspaceId: string; pageId: string }>>(),
  get: request("content:get", id, held).returns<IpcResult<SentSnapshot>>(),
  command: request("content:command", id, answered<ContentCommand>(), held).returns<
    IpcResult<SentSnapshot>
  >(),
  /** Into the workspace's own folder, also while the service keeps the content in view. */
  saveLocalPage: request("content:save-local-page", id, answered<CommandOf<"save-page">>()).returns<
    IpcResult<null>
  >(),
  /** The user chooses a Markdown file, which becomes a page under the given one. */
  importPage: request("content:import-page", id, answered<string | null>(), held).returns<
    IpcResult<SentSnapshot>
  >(),
  /** The user chooses a file for a page or booking, or for the inbox. */
  import: request("content:import", id, answered<string | null>(), held).returns<IpcResult<SentSnapshot>>(),
  read: request("content:read", id, itemId, answered<number | undefined>()).returns<
    IpcResult<ContentReadResult>
  >(),
  history: request("content:history", id, itemId).returns<IpcResult<RevisionEntry[]>>(),
  /** Shows a file in its folder; one of a hosted store is saved where the user says. */
  open: request("content:open", id, itemId).returns<IpcResult<null>>(),
  /** False when the user cancelled. */
  backup: request("content:backup", id).returns<IpcResult<boolean>>(),
  restore: request("content:restore", id, held).returns<IpcResult<SentSnapshot>>(),
  /** A workspace's id, or nothing for all of them. */
  onChanged: event("content:changed").carries<string>(),
};
