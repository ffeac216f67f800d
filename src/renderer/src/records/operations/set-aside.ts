import { readLocal } from "@renderer/util/local-storage";
import { keepText } from "@renderer/util/unsaved-text";
import type { PendingOperation } from "@shared/records/pending-writes";
import { validEditInput, validOperationInput } from "@shared/records/zol-operations";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { jsonLength } from "@shared/util/shapes";
import { useState } from "react";
import { create } from "zustand";

/**
 * A request that the user had to resume and that the service then refused. What was typed stands only here now. It has
 * no error while it is entered again, and then can only be repeated as it is.
 */
export type SetAside = PendingOperation & { error?: string };

const NONE: SetAside[] = [];

/** Of one request's JSON text. Larger files would leave no room for anything else that the user types. */
const MAX_KEPT_LENGTH = 1_000_000;

const keyOf = (workspaceId: string) => `refused-requests:${workspaceId}`;

const isSetAside = (value: unknown): value is SetAside =>
  isObject(value) &&
  ((value.kind === "edit" && validEditInput(value.input)) ||
    (value.kind === "operation" && validOperationInput(value.input)));

function readKept(workspaceId: string): SetAside[] {
  const kept = parseJson(readLocal(keyOf(workspaceId)) ?? "");
  return Array.isArray(kept) ? kept.filter(isSetAside) : NONE;
}

/** By workspace, as soon as one of its views has asked. */
const useLists = create<Record<string, SetAside[]>>(() => ({}));

/** The refused requests of a workspace, which stay until the user has entered them again or put them away. */
export function useSetAside(workspaceId: string) {
  const [found] = useState(() => readKept(workspaceId));
  const list = useLists((lists) => lists[workspaceId]) ?? found;

  const latest = () => useLists.getState()[workspaceId] ?? readKept(workspaceId);

  function change(edit: (list: SetAside[]) => SetAside[]) {
    const next = edit(latest());
    useLists.setState({ [workspaceId]: next });
    const kept = next.filter((request) => jsonLength(request) <= MAX_KEPT_LENGTH);
    keepText(keyOf(workspaceId), kept.length > 0 ? JSON.stringify(kept) : null);
  }

  return {
    list,
    /** As of now, whatever has been drawn. */
    has: (requestId: string) => latest().some(({ input }) => input.requestId === requestId),
    /** Takes the place of the request with that id. */
    put: (requestId: string, request: SetAside) =>
      change((list) => [...list.filter(({ input }) => input.requestId !== requestId), request]),
    remove: (requestId: string) =>
      change((list) => list.filter(({ input }) => input.requestId !== requestId)),
  };
}
