/*
 * Turns what an extension asks of the user interface into store fields or a call to the host.
 * There is one slot for a dialog and one for a notice, so a newer request replaces the one shown,
 * while status lines are kept side by side by key.
 */
import type { ExtensionUiRequest } from "@shared/engine/extension-ui";
import { isString } from "@shared/util/guards";
import { listOf, stringOf } from "@shared/util/loose";
import { without } from "@shared/util/records";
import { quietly } from "../quietly";
import type { Store } from "../store";

const SHOWN_TEXTS = ["title", "message", "placeholder", "prefill"];

export function onExtensionRequest(store: Store, request: ExtensionUiRequest): void {
  const { get, set } = store;
  switch (request.method) {
    case "select":
    case "confirm":
    case "input":
    case "editor":
      set({ extensionUiRequest: withTextsOnly(request) });
      break;
    case "cancel":
      // Only the dialog that the cancel names is closed; a late cancel must not take away a newer
      // question.
      if (get().extensionUiRequest?.id === request.targetId) set({ extensionUiRequest: null });
      break;
    case "notify":
      set({ extensionNotify: withTextsOnly(request) });
      break;
    case "setStatus":
      setStatusLine(store, request.statusKey ?? "default", stringOf(request.statusText));
      break;
    case "open_url":
      // `||` rather than `??`, so an empty `launchUrl` also falls back to `url`.
      openAddress(store, request.launchUrl || request.url);
      break;
  }
}

/** Extensions are anybody's code, and a question that cannot be drawn could never be answered. */
function withTextsOnly<Request extends ExtensionUiRequest>(request: Request): Request {
  const fields = Object.entries(request).map(([name, value]) => {
    // Options that are not strings are dropped: `["a", 3, "b"]` becomes `["a", "b"]`.
    if (name === "options") return [name, listOf(value).filter(isString)];
    return [name, SHOWN_TEXTS.includes(name) ? stringOf(value) : value];
  });
  return Object.fromEntries(fields);
}

function setStatusLine({ get, set }: Store, key: string, text: string | undefined): void {
  const lines = get().extensionStatuses;
  // Empty or absent text removes the line under that key instead of leaving a blank one.
  set({ extensionStatuses: text ? { ...lines, [key]: text } : without(lines, key) });
}

function openAddress({ bridge }: Store, url: string | undefined): void {
  if (url) void quietly(bridge.system.openExternal(url));
}
