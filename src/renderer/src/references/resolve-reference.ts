import type { ChangeReason } from "@renderer/util/read-lifecycle";
import type { ReferenceResolution } from "@shared/content/types";
import { type ContentReference, referenceIdentity } from "@shared/content/workspace-references";
import type { IpcResult } from "@shared/ipc/ipc-result";
import { createEmitter, type Unsubscribe } from "@shared/util/emitter";
import { contentWorkspace } from "./content-workspace";

type Resolving = Promise<IpcResult<ReferenceResolution>>;

/** By workspace and target, so that many chips of one target share a request. */
const underWay = new Map<string, Resolving>();
const changes = createEmitter<[ChangeReason]>();
let listeners = 0;
let stopListening: Unsubscribe = () => {};

export function resolve(reference: ContentReference): Resolving {
  const workspaceId = contentWorkspace(reference);
  const identity = referenceIdentity(reference);
  const key = JSON.stringify([workspaceId, identity]);
  const known = underWay.get(key);
  if (known) return known;

  const request = oruDesktop.content.resolveReference(identity, workspaceId);
  const forget = () => underWay.get(key) === request && underWay.delete(key);
  underWay.set(key, request);
  request.then(forget, forget);
  return request;
}

function announce(reason: ChangeReason): void {
  underWay.clear();
  changes.emit(reason);
}

function listenToHost(): Unsubscribe {
  const undos = [
    oruDesktop.content.onChanged(() => announce("content")),
    oruDesktop.zol.onChanged((_workspaceId, reason) => announce(reason)),
  ];
  return () => {
    for (const undo of undos) undo();
  };
}

/**
 * Calls back when references may lead elsewhere. All share one subscription: a change drops the requests under way
 * once, before the first listener asks anew.
 */
export function onReferencesChanged(listener: (reason: ChangeReason) => void): Unsubscribe {
  const unsubscribe = changes.on(listener);
  if (listeners++ === 0) stopListening = listenToHost();
  return () => {
    unsubscribe();
    if (--listeners === 0) stopListening();
  };
}
