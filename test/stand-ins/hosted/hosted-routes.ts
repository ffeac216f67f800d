/*
 * Finds the answer to a call by trying groups of routes in a fixed order: browser pages, sign-in,
 * the routes of the table, then the account's private data. The first two are answered before
 * authorize runs; the others get the grant that it returns. A handler checks what the grant allows
 * by way of workspaceOf and insistScopes, which throw a refusal instead of returning one. A call
 * that fits nowhere ends in the 404 of answerPrivately.
 */
import { BROWSER_PAGES } from "./browser-pages";
import { answerClientConversations } from "./clients/client-conversations";
import { capabilitiesOf, describeConnection, renameWorkspace } from "./connection";
import { callContent } from "./content/content-rpc";
import { type Call, Picture, type Route } from "./exchange";
import { readJourney } from "./journeys";
import { remember } from "./personal-memory";
import { PRIVATE_ROUTES } from "./private/routes";
import { answerRecords } from "./records/routes";
import { Refusal } from "./refusal";
import { personalContentOf, type Service, type Workspace } from "./service";
import { authorize, type Grant, SIGN_IN_ROUTES } from "./sign-in";

/** A personal sign-in opens no workspace. */
function workspaceOf(service: Service, { connectionType, workspace }: Grant): Workspace {
  // The check sits here so that a route can't get a workspace from the grant without it. Routes
  // for personal content don't call this and aren't closed by it.
  if (connectionType === "personal") throw new Refusal(403, "scope");
  return service.workspace(workspace);
}

function insistScopes(service: Service, grant: Grant, ...scopes: string[]): void {
  // All the scopes named have to be granted; a single missing one gives the 403.
  const granted = capabilitiesOf(service, grant);
  if (!scopes.every((scope) => granted.includes(scope))) throw new Refusal(403, "scope");
}

/**
 * The parts are the groups of the path's pattern in order; an optional group that didn't match is
 * undefined.
 */
type Answer = (service: Service, grant: Grant, call: Call, parts: string[]) => unknown;

/** What a token opens. The groups of a path are handed on as its parts. */
const ROUTES: [method: string, path: RegExp, answer: Answer][] = [
  ["GET", /^\/api\/v1\/oru\/connection$/, (service, grant) => ({ data: describeConnection(service, grant) })],
  [
    "POST",
    /^\/api\/v1\/oru\/workspace\/rename$/,
    (service, grant, call) => ({ data: renameWorkspace(workspaceOf(service, grant), call) }),
  ],
  [
    "POST",
    /^\/api\/v1\/oru\/personal-memory$/,
    (service, grant, call) => {
      // Has to come before remember, so that a refused call changes nothing.
      insistScopes(service, grant, "assistant:write");
      return { data: remember(service, call) };
    },
  ],
  [
    "",
    /^\/api\/v2\/enterprise\/client-conversations(?:\/([\w-]{1,100})(\/batches)?)?$/,
    (service, grant, call, parts) =>
      answerClientConversations(workspaceOf(service, grant), capabilitiesOf(service, grant), call, parts),
  ],
  [
    "GET",
    /^\/api\/v1\/oru\/journey\/([\w-]{1,128})\/([\w-]{1,128})$/,
    (service, grant, _call, [tripId, itemId]) => ({
      data: readJourney(workspaceOf(service, grant), tripId, itemId),
    }),
  ],
  [
    "POST",
    /^\/api\/v1\/oru\/content\/personal\/rpc\/([A-Za-z]+)$/,
    (service, { account }, call, [method]) =>
      callContent(service.content(personalContentOf(account)), call, method!),
  ],
  [
    "POST",
    /^\/api\/v1\/oru\/content\/agency\/rpc\/([A-Za-z]+)$/,
    (service, grant, call, [method]) =>
      callContent(service.content(workspaceOf(service, grant).key), call, method!),
  ],
  [
    "",
    /^\/api\/v1\/oru\/zol(\/.+)$/,
    (service, grant, call, [path]) => answerRecords(workspaceOf(service, grant), call, path!),
  ],
];

/** The account's own data, whichever of its workspaces the sign-in is for. */
function answerPrivately(service: Service, grant: Grant, call: Call): unknown {
  for (const { methods, path, scope, answer } of PRIVATE_ROUTES) {
    const match = path.exec(call.path);
    // A known path with the wrong method is passed over as well, so it gets the same 404 as an
    // unknown path.
    if (!match || !methods.includes(call.method)) continue;
    // The route's own scope isn't enough without content:personal. As the check follows the match,
    // an unknown path gives 404 whatever the scopes are.
    insistScopes(service, grant, "content:personal", scope);
    const data = answer(service.accounts, call, match.slice(1));
    // A Picture stays unwrapped, so it can still be told from plain data by its class.
    return data instanceof Picture ? data : { data };
  }
  throw new Refusal(404, "not_found");
}

/** The service as the desktop and the browser reach it over the network. */
export const hostedRoute =
  (service: Service): Route =>
  (call) => {
    const { method, path } = call;
    // The key is the method and the path with a space between them, so a page answers to one
    // method only.
    const page = BROWSER_PAGES[`${method} ${path}`];
    if (page) return page(service, call);
    const signIn = SIGN_IN_ROUTES[path];
    // A sign-in path with another method isn't answered here and goes on to authorize like the
    // rest.
    if (signIn && method === "POST") return { data: signIn(service, call) };

    const grant = authorize(service, call);
    for (const [allowed, pattern, answer] of ROUTES) {
      const match = pattern.exec(path);
      // An empty method in the table fits any. The first fit wins, and slice(1) drops the full
      // match: /api/v1/oru/journey/t1/i2 hands on t1 and i2.
      if (match && (!allowed || allowed === method)) return answer(service, grant, call, match.slice(1));
    }
    return answerPrivately(service, grant, call);
  };
