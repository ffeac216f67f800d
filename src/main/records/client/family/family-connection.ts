import type { ZolModel } from "@shared/records/zol-model";
import { ensure } from "../../zol-read-error";
import type { ZolClient } from "../zol-client";

const HOUSEHOLD_QUERY = "household:all";

export interface FamilyConnection {
  /** The `hostedIdentity` of the household. */
  identity: string;
  model: ZolModel;
  /** One request over this very connection; its answer is refused once the workspace has another. */
  send(route: string, body: object): Promise<unknown>;
}

/** Opens the family area, which only a hosted household has. */
export function familyConnections({ connectionIdentity, credential, model, fetchJSON }: ZolClient) {
  return async function open(workspaceId: string, { needsWriter = true } = {}): Promise<FamilyConnection> {
    const identity = await connectionIdentity(workspaceId);
    const ensureSame = async () =>
      ensure((await connectionIdentity(workspaceId)) === identity, "disconnected");

    const household = await model(workspaceId);
    const isHousehold = household.queries.some(({ id }) => id === HOUSEHOLD_QUERY);
    ensure(isHousehold && (!needsWriter || household.writer !== undefined), "unsupported");
    const opened = await credential(workspaceId);
    ensure(opened.hostedConnectionId !== undefined, "unsupported");
    await ensureSame();

    return {
      identity,
      model: household,
      async send(route, body) {
        const reply = await fetchJSON(opened, `/family${route}`, body);
        await ensureSame();
        return reply;
      },
    };
  };
}

export type OpenFamily = ReturnType<typeof familyConnections>;
