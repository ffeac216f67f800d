import type { BlockingUiRequest, NotifyUiRequest } from "@shared/engine/extension-ui";
import { quietly } from "../quietly";
import type { Store } from "../store";

interface ExtensionSurfaces {
  /** The dialog on screen; the engine waits for its answer. */
  extensionUiRequest: BlockingUiRequest | null;
  extensionNotify: NotifyUiRequest | null;
  /** Status lines by their key. */
  extensionStatuses: Record<string, string>;
}

/** What the active engine's extensions show. */
export interface ExtensionUiSlice extends ExtensionSurfaces {
  /** Does nothing unless `id` names the dialog on screen. */
  respondExtensionUi(id: string, answer: { value?: string; confirmed?: boolean }): void;
  /** Answers the dialog on screen negatively. */
  dismissExtensionUi(): void;
  dismissExtensionNotify(): void;
}

/**
 * For a change of session or workspace. The dialog is hidden, never answered: an answer would refuse the tool's
 * request, whereas the host holds it and delivers it again when its session is shown.
 */
export const NO_EXTENSION_SURFACES: ExtensionSurfaces = {
  extensionUiRequest: null,
  extensionNotify: null,
  extensionStatuses: {},
};

/** Has the host deliver the dialog it holds for the engine now on view. */
export function redeliverHeldDialog({ bridge, get }: Store): void {
  const workspace = get().activeWorkspace;
  if (workspace) void quietly(bridge.ui.flushPendingPrompts(workspace.id));
}

export const createExtensionUiSlice = ({ bridge, get, set }: Store): ExtensionUiSlice => ({
  ...NO_EXTENSION_SURFACES,

  respondExtensionUi(id, { value = "", confirmed = false }) {
    const request = get().extensionUiRequest;
    if (request?.id !== id) return;
    set({ extensionUiRequest: null });
    void quietly(
      request.method === "confirm"
        ? bridge.ui.respondConfirm(id, confirmed)
        : bridge.ui.respondInput(id, value),
    );
  },

  dismissExtensionUi() {
    const { extensionUiRequest, respondExtensionUi } = get();
    if (extensionUiRequest) respondExtensionUi(extensionUiRequest.id, {});
  },

  dismissExtensionNotify() {
    const notice = get().extensionNotify;
    if (!notice) return;
    set({ extensionNotify: null });
    void quietly(bridge.ui.respondInput(notice.id, ""));
  },
});
