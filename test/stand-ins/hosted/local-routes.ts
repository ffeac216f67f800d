/*
 * Checks the token and the base path of a call, then hands it to the schema actions or to the
 * record routes, and adds the schema's state to the model reply.
 */
import type { Route } from "./exchange";
import { envelopeOf, modelOf } from "./model/model";
import { answerRecords } from "./records/routes";
import { Refusal } from "./refusal";
import { answerSchema, schemaVersionOf } from "./schema/schema-actions";
import type { Service } from "./service";

const BASE = "/api/desktop/v1";

/** The same records as a server on the user's own machine offers them, and the record schema beside them. */
export const localRoute =
  (service: Service, token: string): Route =>
  (call) => {
    // Comes before the path check, so a call without the token gets 401 for unknown paths too.
    if (call.header("authorization") !== `Bearer ${token}`) throw new Refusal(401, "unauthorized");
    if (!call.path.startsWith(`${BASE}/`)) throw new Refusal(404, "not_found");
    const workspace = service.workspace();
    // The slash stays: "/api/desktop/v1/model" becomes "/model".
    const path = call.path.slice(BASE.length);
    if (path.startsWith("/schema/") && call.method === "POST") {
      const value = answerSchema(workspace, path, call.body);
      // Built after the action has run, so the digest is that of the model as the action left it.
      return { ...envelopeOf(workspace, modelOf(workspace).modelDigest), value };
    }
    const reply = answerRecords(workspace, call, path);
    if (path !== "/model") return reply;
    return { ...Object(reply), schemaManagement: true, schemaVersion: schemaVersionOf(workspace) };
  };
