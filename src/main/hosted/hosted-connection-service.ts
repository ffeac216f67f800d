import type { PendingHostedRequest } from "@shared/hosted/hosted-requests";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { DeviceAuthorization, SignInOptions } from "@shared/hosted/sign-in";
import { authorized } from "./connection/authorized";
import { readDescriptor, readIdentity } from "./connection/grant-store";
import { createHostedContext, type HostedChange } from "./connection/hosted-context";
import type { HostedGrant } from "./connection/hosted-grant";
import { cancelAuthorization, disconnect, pollSignIn, startSignIn } from "./connection/sign-in";
import {
  type ContentRequestBody,
  listPendingRequests,
  resumePendingRequest,
  sendContentRequest,
} from "./requests/content-writes";
import { requestEnterpriseComms } from "./requests/enterprise-comms";
import { requestPrivateMail } from "./requests/private-mail";
import { requestPrivatePeople } from "./requests/private-people";
import { checkPrivateTopics } from "./requests/private-topics";
import { renameWorkspace } from "./requests/rename";
import { request } from "./requests/request";
import { readStatus } from "./requests/status";
import type { SecureStringCodec } from "./secure-codec";

/**
 * The connections to the maker's hosted service. Each has the id of a workspace, of the personal space, or of an
 * attempt to connect. All failures are `HostedError`s.
 */
export class HostedConnectionService {
  private readonly context;

  constructor(
    /** The data folder. */
    directory: string,
    codec: SecureStringCodec,
    changed: (id: string, change: HostedChange) => void = () => {},
    transport: typeof fetch = fetch,
  ) {
    this.context = createHostedContext(directory, codec, changed, transport);
  }

  /**
   * Moves with every sign-in, sign-out, loss of access and change of identity. Take it before the first wait: whoever
   * finds it moved afterwards works for a connection that is gone.
   */
  generation(id: string): number {
    return this.context.connection(id).generation;
  }

  /** A copy; null without a sign-in. */
  descriptor(id: string): Promise<HostedConnection | null> {
    return readDescriptor(this.context, id);
  }

  /** The `hostedIdentity` of the connection's binding; null without a sign-in. */
  identity(id: string): Promise<string | null> {
    return readIdentity(this.context, id);
  }

  start(id: string, origin: string, options: SignInOptions = {}): Promise<DeviceAuthorization> {
    return startSignIn(this.context, id, origin, options);
  }

  /** Null while the user has not approved. `destination` names the id that the new connection is kept under. */
  poll(
    id: string,
    destination?: (connection: HostedConnection) => string | Promise<string>,
  ): Promise<HostedConnection | null> {
    return pollSignIn(this.context, id, destination);
  }

  cancelAuthorization(id: string): void {
    cancelAuthorization(this.context, id);
  }

  /** With an access token that stays good for a while. It never leaves the host. */
  authorized(id: string): Promise<HostedGrant> {
    return authorized(this.context, id);
  }

  /** Asks the service; where that fails, what is known. */
  status(id: string): Promise<HostedConnection | null> {
    return readStatus(this.context, id);
  }

  disconnect(id: string): Promise<void> {
    return disconnect(this.context, id);
  }

  /** GET, or POST with a body. A 409 answers `{ conflict: true }`. */
  request(id: string, path: string, body?: object, requestId?: string): Promise<unknown> {
    return request(this.context, id, path, body, requestId);
  }

  /** The owner's private people records; a photo goes out as bytes and comes back as `{ mime, base64 }`. */
  privatePeopleRequest(
    id: string,
    path: string,
    method: string,
    body?: Record<string, unknown> | Uint8Array<ArrayBuffer>,
  ): Promise<unknown> {
    return requestPrivatePeople(this.context, id, path, method, body);
  }

  /** The owner's mailboxes and reply drafts. Nothing here sends mail. */
  privateMailRequest(id: string, path: string, method: string, body?: object): Promise<unknown> {
    return requestPrivateMail(this.context, id, path, method, body);
  }

  /** Conversations shared with a client; the body is the very text that was signed. */
  enterpriseCommsRequest(
    id: string,
    path: string,
    method: string,
    body?: string,
    signedHeaders: Record<string, string> = {},
  ): Promise<unknown> {
    return requestEnterpriseComms(this.context, id, path, method, body, signedHeaders);
  }

  /**
   * A write is stored before it is sent, and survives a restart until the service has answered. Then the same write is
   * refused until the user resumes the first, unless `isResumed` says that this is what they do.
   */
  contentRequest(
    id: string,
    path: string,
    body: ContentRequestBody,
    write: boolean,
    isResumed?: boolean,
  ): Promise<unknown> {
    return sendContentRequest(this.context, id, path, body, write, isResumed);
  }

  pendingRequests(id: string): Promise<PendingHostedRequest[]> {
    return listPendingRequests(this.context, id);
  }

  resumeRequest(id: string, key: string): Promise<unknown> {
    return resumePendingRequest(this.context, id, key);
  }

  renameWorkspace(id: string, input: unknown): Promise<HostedConnection> {
    return renameWorkspace(this.context, id, input);
  }

  /** Fails unless the service confirms, just now, that the owner's private topics may be read. */
  privateTopicAccess(id: string): Promise<HostedConnection> {
    return checkPrivateTopics(this.context, id);
  }
}
