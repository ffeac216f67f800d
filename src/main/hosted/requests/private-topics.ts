/*
 * Fetches the connection's descriptor anew and returns it only if it is personal, connected and
 * covers personal content; otherwise it throws "access-denied".
 */
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { authorized } from "../connection/authorized";
import { checkDescriptor } from "../connection/descriptor";
import { type HostedContext, pinConnection } from "../connection/hosted-context";
import { CONNECTION_PATH } from "../exchange";
import { HostedError } from "../hosted-error";
import { request } from "./request";

/** The service's own word, of this moment; nothing known from before counts. */
export async function checkPrivateTopics(context: HostedContext, id: string): Promise<HostedConnection> {
  // Pinned before the first await, so that the check after the reply spans both steps.
  const checkConnection = pinConnection(context, id);
  const grant = await authorized(context, id);
  const reply = await request(context, id, CONNECTION_PATH);
  checkConnection();
  // The reply is checked against the grant before any of its fields decide about access.
  const connection = checkDescriptor(reply, grant);
  const isOpen =
    connection.binding.visibility === "personal" &&
    connection.availability === "connected" &&
    connection.capabilities.includes("content:personal");
  if (!isOpen) throw new HostedError("access-denied");
  return connection;
}
