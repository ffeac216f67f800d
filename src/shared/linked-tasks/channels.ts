/*
 * Declares the request channels for repo sets and linked tasks, pairing a channel name with zod
 * schemas for its arguments and a type for its reply. The object schemas repeat one message for
 * the whole and its fields, so a wrong field reads much like a wrong argument. Reply types exist
 * for the compiler only: nothing here checks what a handler returns.
 */
import type { FileSearchResult } from "@shared/files/types";
import { text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { LINKED_TASK_MODES, type LinkedRepoStatus } from "@shared/workspaces/linked-task";
import { REPO_ROLES, type RepoFolder, type RepoSet } from "@shared/workspaces/repo-set";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { z } from "zod";
import type { ShipResult } from "./ship";

const BAD_MEMBER = "Each repository needs a name, a sourcePath, and the role main or linked";
const BAD_DRAFT = "A repo set needs a name and a members array";
const BAD_TASK = "A linked task needs a setId, the mode isolated or inPlace, and an optional name";
const BAD_SHIP = "Ship all needs a message, a title, a body, a newFiles map, and an optional repos array";
const BAD_NEW_FILES = "newFiles must map repository names to string arrays";
const BAD_ADDITION = "workspaceId and path must be strings";
const BAD_FOCUS = "workspaceId and name must be strings";

/**
 * Keys not named here are dropped by the check, so a handler receives just these three.
 */
export const repoSetMember = z.object(
  { name: z.string(BAD_MEMBER), sourcePath: z.string(BAD_MEMBER), role: z.enum(REPO_ROLES, BAD_MEMBER) },
  BAD_MEMBER,
);

/**
 * Checks the shape only: an empty name, an empty members array or two members with the role main
 * all pass.
 */
const repoSetDraft = z.object(
  {
    id: z.string(BAD_DRAFT).optional(),
    name: z.string(BAD_DRAFT),
    members: z.array(repoSetMember, BAD_DRAFT),
  },
  BAD_DRAFT,
);

const linkedTaskOptions = z.object(
  {
    setId: z.string(BAD_TASK),
    mode: z.enum(LINKED_TASK_MODES, BAD_TASK),
    name: z.string(BAD_TASK).optional(),
  },
  BAD_TASK,
);

const shipRequest = z.object(
  {
    message: z.string(BAD_SHIP),
    title: z.string(BAD_SHIP),
    body: z.string(BAD_SHIP),
    repos: z.array(z.string(BAD_SHIP), BAD_SHIP).optional(),
    newFiles: z.record(z.string(), z.array(z.string(BAD_NEW_FILES), BAD_NEW_FILES), BAD_SHIP),
  },
  BAD_SHIP,
);

export const repoSetsChannels = {
  list: request("repo-set:list").returns<RepoSet[]>(),
  save: request("repo-set:save", repoSetDraft).returns<RepoSet>(),
  delete: request("repo-set:delete", text("id")).returns<void>(),
  inspectFolder: request("repo-set:inspect-folder", text("path")).returns<RepoFolder>(),
};

/**
 * Where a channel takes several strings, only their order tells them apart: swapped arguments
 * still pass the check.
 */
export const linkedTaskChannels = {
  create: request("linked-task:create", linkedTaskOptions).returns<WorkspaceRecord>(),
  addRepo: request(
    "linked-task:add-repo",
    z.string(BAD_ADDITION),
    z.string(BAD_ADDITION),
  ).returns<WorkspaceRecord>(),
  focusRepo: request("linked-task:focus-repo", z.string(BAD_FOCUS), z.string(BAD_FOCUS)).returns<void>(),
  /** In one of the task's repositories, whichever the panels show. */
  searchFiles: request("linked-task:search-files", text("workspaceId"), text("name"), text("query")).returns<
    FileSearchResult[]
  >(),
  status: request("linked-task:status", text("workspaceId")).returns<LinkedRepoStatus[]>(),
  ship: request("linked-task:ship", text("workspaceId"), shipRequest).returns<ShipResult>(),
};
