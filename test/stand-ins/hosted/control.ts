/*
 * Lets tests steer and inspect the service over HTTP: decide sign-ins, change settings and
 * records, reset a workspace, order faults, and read the log and the state. A call is matched by
 * method and path together, and its handler also gets the key of the workspace concerned. Bodies
 * that a handler uses go through a strict schema first, so a misspelt field is refused instead of
 * ignored.
 */
import { z } from "zod";
import type { SharedConversation } from "./clients/client-conversations";
import type { Watch } from "./create-listener";
import type { Call, Route } from "./exchange";
import { faultSchema } from "./faults";
import { modelOf } from "./model/model";
import type { Memory } from "./personal-memory";
import type { Draft } from "./private/mail";
import type { DirectoryPerson } from "./private/people";
import { addRow, changeRow, findRow, type Row, revisionOf, type Values } from "./records/records";
import { insist, Refusal } from "./refusal";
import { MAIN_WORKSPACE, PROFILES, type Service } from "./service";
import { changeSettings, settingsSchema } from "./settings";
import { decide, revokeTokens, type SignIn } from "./sign-in";

const approval = z.strictObject({
  userCode: z.string(),
  deny: z.boolean().optional(),
  account: z.string().optional(),
});
/**
 * Values are flat: text, numbers, booleans or null, with no nested objects or lists.
 */
const foreignChange = z.strictObject({
  entity: z.string(),
  id: z.string(),
  values: z.record(z.string(), z.union([z.string(), z.number(), z.boolean(), z.null()])),
});
const profileChoice = z.strictObject({ profile: z.enum(PROFILES).default("travel") });

/**
 * A missing body is read as an empty object, so requests whose fields are all optional need none:
 * a reset without a body gets the "travel" profile. On failure the schema's own message goes along
 * with the refusal.
 */
function parse<Schema extends z.ZodType>(schema: Schema, body: unknown): z.output<Schema> {
  const { success, data, error } = schema.safeParse(body ?? {});
  insist(success, error && z.prettifyError(error));
  return data;
}

/** The door for tests. Each request may name another workspace than the usual one by `?workspace=`. */
export function controlRoute(service: Service, { faults, log }: Watch): Route {
  const routes: Record<string, (call: Call, key: string) => unknown> = {
    "POST /approve": ({ body }, key) => {
      // Without `deny` the sign-in is approved; only `deny: true` turns it down.
      const { userCode, deny, account } = parse(approval, body);
      decide(service, userCode, deny ? "denied" : "approved", key, account);
    },
    "POST /revoke": () => revokeTokens(service),
    "POST /set": ({ body }, key) => changeSettings(service.workspace(key).state, parse(settingsSchema, body)),
    /** A change made by somebody else. */
    "POST /record": ({ body }, key) => {
      const { entity, id, values } = parse(foreignChange, body);
      const workspace = service.workspace(key);
      const row = findRow(workspace, entity, id);
      // One request serves both cases: a known id has its row changed, and an unknown one gets a
      // new row under exactly that id.
      return row ? changeRow(workspace, row, values) : addRow(workspace, entity, values as Values, id);
    },
    /** A workspace anew. The account keeps its sign-ins, people, drafts and memories. */
    "POST /reset": ({ body }, key) => {
      // Faults belong to the listener and not to a workspace, so they are cleared whichever
      // workspace is reset.
      faults.clear();
      service.reset(key, parse(profileChoice, body).profile);
      // Pages and files are kept in content stores of their own, under the same key, and need
      // their own reset.
      service.resetContent(key);
    },
    "POST /fault": ({ body }) => faults.add(parse(faultSchema, body)),
    "GET /log": ({ query }) => log.after(Number(query.get("after") ?? 0)),
    "GET /state": (_call, key) => {
      const workspace = service.workspace(key);
      // Sign-ins, memories, drafts and people come from the accounts and are the same for each
      // workspace asked about; settings, shared conversations and records are those of the named
      // one. Sign-ins are cut down to three fields, and records gain their computed revision.
      return {
        profile: workspace.profile,
        settings: workspace.settings(),
        modelDigest: modelOf(workspace).modelDigest,
        signIns: service.accounts
          .all<SignIn>("sign-in")
          .map(({ userCode, connectionType, decision }) => ({ userCode, connectionType, decision })),
        memories: service.accounts.all<Memory>("memory"),
        drafts: service.accounts.all<Draft>("draft"),
        people: service.accounts.all<DirectoryPerson>("person"),
        sharedConversations: workspace.state.all<SharedConversation>("client-share"),
        records: workspace.state.all<Row>("record").map((row) => ({ ...row, revision: revisionOf(row) })),
      };
    },
  };
  return (call) => {
    // Browsers name the page that asks; no page has any business here.
    if (call.header("origin") !== undefined) throw new Refusal(403, "foreign_origin");
    // The path comes without its query, so `?workspace=` has no influence on which handler is
    // found.
    const route = routes[`${call.method} ${call.path}`];
    if (!route) throw new Refusal(404, "not_found");
    // Handlers that return nothing answer with an empty object, as undefined has no JSON form.
    return route(call, call.query.get("workspace") ?? MAIN_WORKSPACE) ?? {};
  };
}
