import type { ZolReference } from "@shared/content/workspace-references";
import { answered } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { JourneyBinding, JourneyBindRequest, JourneyManifest } from "./journey";

/** The id by which the application knows the workspace. */
const id = answered<string>();
const trip = answered<ZolReference>();
const itemId = answered<string>();

/** These fail with a message of their own. */
export const journeyChannels = {
  binding: request("journey:binding", id, trip).returns<JourneyBinding | null>(),
  bind: request("journey:bind", answered<JourneyBindRequest>()).returns<JourneyBinding>(),
  read: request("journey:read", id, trip, itemId).returns<JourneyManifest>(),
};
