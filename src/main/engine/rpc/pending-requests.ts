/*
 * Matches engine responses to the requests that wait for them, by id. `send` registers a promise
 * under a fresh id and then writes; a response, a timeout, a failed write or `rejectAll` settles
 * it. Each of these goes through `take`, which removes the entry, so the first one wins and a
 * later one finds nothing.
 */
import type { RpcResponse } from "@shared/engine/rpc";
import { t } from "@shared/i18n/translate";
import { MAX_PENDING_RESPONSES, RESPONSE_TIMEOUT_MS } from "../limits";

export class RpcTimeoutError extends Error {
  override readonly name = "RpcTimeoutError";

  constructor(
    readonly commandType: string,
    timeoutMs: number,
  ) {
    super(t("errors.oru.commandTimedOut", { commandType, timeoutMs }));
  }
}

interface PendingRequest {
  resolve(response: RpcResponse): void;
  reject(error: unknown): void;
  timer: NodeJS.Timeout;
}

/** The requests that await their response. Ids keep counting across restarts of the engine. */
export class PendingRequests {
  private readonly waiting = new Map<string, PendingRequest>();
  private nextRequestId = 1;

  send(commandType: string, write: (id: string) => Promise<void>): Promise<RpcResponse> {
    const id = `req-${this.nextRequestId++}`;
    return new Promise((resolve, reject) => {
      // Thrown inside the executor, this rejects the promise before anything is registered or
      // written.
      if (this.waiting.size >= MAX_PENDING_RESPONSES) throw new Error("Too many pending responses");
      const fail = (error: unknown) => this.take(id)?.reject(error);
      const timer = setTimeout(
        () => fail(new RpcTimeoutError(commandType, RESPONSE_TIMEOUT_MS)),
        RESPONSE_TIMEOUT_MS,
      );
      // Registered before the write, so even an immediate answer finds its request.
      this.waiting.set(id, { resolve, reject, timer });
      write(id).catch(fail);
    });
  }

  /** False when no request waits for this response. */
  complete(response: RpcResponse): boolean {
    const request = response.id === undefined ? undefined : this.take(response.id);
    request?.resolve(response);
    return request !== undefined;
  }

  rejectAll(reason: string): void {
    // A Map allows its current key to be deleted while it is iterated.
    for (const id of this.waiting.keys()) this.take(id)?.reject(new Error(reason));
  }

  private take(id: string): PendingRequest | undefined {
    const request = this.waiting.get(id);
    // For an unknown id this clears `undefined`, which does nothing.
    clearTimeout(request?.timer);
    this.waiting.delete(id);
    return request;
  }
}
