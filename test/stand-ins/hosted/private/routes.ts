/*
 * Lists the routes to an account's people and mail drafts, with the methods, path pattern, scope
 * and handler of each. The handlers live in mail and people; the small functions here pass them
 * the ids from the path in the order they expect. A route is data alone: matching the path,
 * checking the scope and calling answer are up to whoever goes through the list.
 */
import type { Call } from "../exchange";
import type { State } from "../state";
import { changeDraft, createDraft, findDraft, listMailboxes, readDraft } from "./mail";
import {
  addDetail,
  addPoint,
  changeDetail,
  changePhoto,
  changePoint,
  createPerson,
  listPeople,
  readPerson,
  readPhoto,
} from "./people";

/** The account's own data. Each route needs a scope besides "content:personal". */
interface PrivateRoute {
  /**
   * A handler with two methods, such as PUT and DELETE, tells them apart by the method of the
   * call.
   */
  methods: string[];
  path: RegExp;
  scope: string;
  /**
   * The ids are the captured parts of the path, from left to right.
   */
  answer: (accounts: State, call: Call, ids: string[]) => unknown;
}

const PEOPLE = "/api/v2/directory/people";
const MAILBOXES = "/api/v2/private/mailboxes";
/**
 * Has no slash, so one id cannot run over into the next part of a path.
 */
const ID = "([\\w-]{1,256})";

/**
 * Anchored at both ends: the pattern for a person does not match the path of that person's photo,
 * so the order of the routes does not matter.
 */
const at = (path: string) => new RegExp(`^${path}$`);

const route = (
  methods: string,
  path: string,
  scope: string,
  answer: PrivateRoute["answer"],
): PrivateRoute => ({ methods: methods.split(" "), path: at(path), scope, answer });

/**
 * The ids marked with ! are there after a match, since each ID in a pattern is a group that must
 * be filled.
 */
export const PRIVATE_ROUTES: PrivateRoute[] = [
  route("GET", PEOPLE, "people:read", listPeople),
  route("POST", PEOPLE, "people:write", createPerson),
  route("GET", `${PEOPLE}/${ID}`, "people:read", (accounts, _, [id]) => readPerson(accounts, id!)),
  route("GET", `${PEOPLE}/${ID}/photo`, "people:read", (accounts, _, [id]) => readPhoto(accounts, id!)),
  route("PUT DELETE", `${PEOPLE}/${ID}/photo`, "people:write", (accounts, call, [id]) =>
    changePhoto(accounts, id!, call),
  ),
  route("POST", `${PEOPLE}/${ID}/contact-points`, "people:write", (accounts, call, [id]) =>
    addPoint(accounts, id!, call),
  ),
  route(
    "PATCH DELETE",
    `${PEOPLE}/${ID}/contact-points/${ID}`,
    "people:write",
    (accounts, call, [id, point]) => changePoint(accounts, id!, point!, call),
  ),
  route("POST", `${PEOPLE}/${ID}/details`, "people:write", (accounts, call, [id]) =>
    addDetail(accounts, id!, call),
  ),
  route("PATCH DELETE", `${PEOPLE}/${ID}/details/${ID}`, "people:write", (accounts, call, [id, detail]) =>
    changeDetail(accounts, id!, detail!, call),
  ),

  route("GET", MAILBOXES, "inbox:personal:read", listMailboxes),
  route("GET", `${MAILBOXES}/${ID}/drafts`, "inbox:personal:read", (accounts, call, [mailbox]) =>
    findDraft(accounts, mailbox!, call),
  ),
  route("POST", `${MAILBOXES}/${ID}/drafts`, "inbox:personal:draft", (accounts, call, [mailbox]) =>
    createDraft(accounts, mailbox!, call),
  ),
  route("GET", `${MAILBOXES}/${ID}/drafts/${ID}`, "inbox:personal:read", (accounts, _, [mailbox, draft]) =>
    readDraft(accounts, mailbox!, draft!),
  ),
  route(
    "PUT",
    `${MAILBOXES}/${ID}/drafts/${ID}`,
    "inbox:personal:draft",
    (accounts, call, [mailbox, draft]) => changeDraft(accounts, mailbox!, draft!, call),
  ),
];
