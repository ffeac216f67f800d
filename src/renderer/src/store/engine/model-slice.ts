/*
 * Changes the model and thinking level of the engine on view and keeps the saved defaults in step.
 * Changes go to the engine first, through `inShownWorkspace`; the default is written only once the
 * engine has accepted. The session state is then read again, so what the view shows comes from the
 * engine and not from the request.
 */
import type { EngineModel } from "@shared/engine/rpc";
import { t } from "@shared/i18n/translate";
import { reportFailure } from "../chat/system-lines";
import { watchChat } from "../overtaken";
import { quietly } from "../quietly";
import { saveSettings } from "../settings/settings-slice";
import type { Store } from "../store";
import { readyEngine } from "./ready-engine";

/** The engine's model and thinking level. A choice also becomes the default of later starts. */
export interface ModelSlice {
  setModel(provider: string, modelId: string): Promise<void>;
  /** Rejects when the save fails. */
  saveDefaultModel(provider: string, modelId: string): Promise<void>;
  /** Leaves the default as it is. */
  cycleModel(): Promise<void>;
  /** Starts the engine if need be; rejects when the list cannot be had. */
  listModels(): Promise<EngineModel[]>;
  setThinkingLevel(level: string): Promise<void>;
  cycleThinkingLevel(): Promise<void>;
}

export const createModelSlice = (store: Store): ModelSlice => {
  const { bridge, get, set } = store;

  async function adoptThinkingLevel(defaultThinkingLevel: string) {
    await quietly(saveSettings(store, { defaultThinkingLevel }));
    await get().refreshSessionState();
  }

  return {
    async setModel(provider, modelId) {
      try {
        // With no running engine only the default changes, for the next start to pick up. The
        // `await` matters: without it a failed save would reject past this `catch` and go
        // unreported.
        if (get().oruStatus !== "running") return await get().saveDefaultModel(provider, modelId);
        // An empty result means the engine did not take the model, so the default stays too.
        if (!(await get().inShownWorkspace(() => bridge.model.set(provider, modelId)))) return;
        await quietly(get().saveDefaultModel(provider, modelId));
        set({ composerFocusRequested: true });
        void get().refreshSessionState();
      } catch (error) {
        reportFailure(store, "store.messages.modelError", error);
      }
    },

    saveDefaultModel: (defaultProvider, defaultModel) =>
      saveSettings(store, { defaultProvider, defaultModel }),

    async cycleModel() {
      if (await quietly(get().inShownWorkspace(() => bridge.model.cycle()))) void get().refreshSessionState();
    },

    async listModels() {
      const ready = await readyEngine(store);
      // Watching starts after `readyEngine`, since starting the engine may itself change the chat.
      const isCurrent = watchChat(store);
      const reply = ready ? await quietly(bridge.model.listAvailable()) : undefined;
      const models = reply?.success && isCurrent() ? reply.data?.models : undefined;
      // One error covers every way to end up without a list: the engine is not ready, the call
      // failed, the chat changed meanwhile, or the reply holds no array.
      if (!Array.isArray(models)) throw new Error(t("models.selector.loadFailed"));
      return models;
    },

    async setThinkingLevel(level) {
      const reply = await quietly(get().inShownWorkspace(() => bridge.thinking.setLevel(level)));
      if (reply?.success) await adoptThinkingLevel(level);
    },

    async cycleThinkingLevel() {
      const reply = await quietly(get().inShownWorkspace(() => bridge.thinking.cycleLevel()));
      if (!reply?.success) return;
      // The new level is read back from the session, and that value becomes the default.
      const state = await quietly(bridge.session.getState());
      if (state?.success && state.data?.thinkingLevel) await adoptThinkingLevel(state.data.thinkingLevel);
    },
  };
};
