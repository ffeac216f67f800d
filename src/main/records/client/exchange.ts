/*
 * Sends each exchange down one of two roads: a credential without a hosted connection id goes to
 * `localExchange`, one with an id to `hostedExchange`. `fetchModel` builds on the same choice and
 * returns only a model that fits the credential.
 */
import { validZolModel, type ZolModel } from "@shared/records/zol-model";
import { ensure, ZolReadError } from "../zol-read-error";
import { type HostedRoute, hostedExchange } from "./hosted-exchange";
import { localExchange } from "./local-exchange";
import type { ZolCredential } from "./zol-credential";

/** Single exchanges with a record model, over the road that the credential opens. */
export function exchanges(hosted?: HostedRoute) {
  async function fetchJSON(credential: ZolCredential, route: string, body?: object): Promise<unknown> {
    const { hostedConnectionId } = credential;
    if (hostedConnectionId === undefined) return localExchange(credential, route, body);
    // A hosted credential never falls back to the local road.
    if (!hosted) throw new ZolReadError("disconnected");
    return hostedExchange(hosted, hostedConnectionId, route, body);
  }

  async function fetchModel(credential: ZolCredential): Promise<ZolModel> {
    const model = await fetchJSON(credential, "/model");
    ensure(validZolModel(model, credential), "model-changed");
    return model;
  }

  return { fetchJSON, fetchModel };
}
