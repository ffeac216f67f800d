// What the voice settings do. It outlives them: a user leaves during a long download, and comes back to see it.
import { formatIpcError } from "@renderer/util/ipc-error";
import type { Unsubscribe } from "@shared/util/emitter";
import type { VoiceDevice } from "@shared/voice/voice-device";
import type { VoicePrecision } from "@shared/voice/voice-models";
import type { VoiceProgressEvent } from "@shared/voice/voice-status";
import { create } from "zustand";
import { reloadVoiceStatus } from "./voice-status-store";

interface ModelActivity {
  /** Being installed or removed. */
  busyModels: string[];
  /** The install that this page has asked for. */
  install: { modelId: string; cancelled: boolean } | null;
  download: VoiceProgressEvent | null;
  error: string | null;
}

export const useModelActivity = create<ModelActivity>(() => ({
  busyModels: [],
  install: null,
  download: null,
  error: null,
}));

const { getState: get, setState: set } = useModelActivity;
const showFailure = (error: unknown) => set({ error: formatIpcError(error) });

export const loadStatus = () => reloadVoiceStatus().catch(showFailure);

export function followDownloads(): Unsubscribe {
  return oruDesktop.voice.onProgress((event) => {
    set({ download: event.phase === "downloading" ? event : null });
    // Its own install ends with the call. One from before a reload has nobody waiting for it.
    if (event.phase === "downloading" || get().install) return;
    void loadStatus();
    if (event.phase === "error") set({ error: event.error ?? "download failed" });
  });
}

async function perform(action: () => Promise<unknown>, busyModel?: string): Promise<void> {
  set(({ busyModels }) => ({ error: null, busyModels: busyModel ? [...busyModels, busyModel] : busyModels }));
  await action().catch(showFailure);
  // Also after a failure: a download that broke off has removed the version before it.
  await loadStatus();
  set(({ busyModels }) => ({ busyModels: busyModels.filter((id) => id !== busyModel) }));
}

export const chooseDevice = (voiceDevice: VoiceDevice) =>
  perform(() => oruDesktop.settings.save({ voiceDevice }));

export const selectModel = (modelId: string, precision: VoicePrecision) =>
  perform(() => oruDesktop.voice.select({ modelId, precision }));

export const removeModel = (modelId: string) => perform(() => oruDesktop.voice.remove(modelId), modelId);

export const installModel = (modelId: string, precision: VoicePrecision) =>
  perform(async () => {
    set({ install: { modelId, cancelled: false }, download: null });
    try {
      await oruDesktop.voice.install({ modelId, precision }).finally(followDownloads());
      await oruDesktop.voice.select({ modelId, precision });
    } catch (error) {
      if (!get().install?.cancelled) throw error;
    } finally {
      set({ install: null });
    }
  }, modelId);

export function cancelInstall(): void {
  set(({ install }) => ({ install: install && { ...install, cancelled: true } }));
  oruDesktop.voice.cancel().catch(showFailure);
}
