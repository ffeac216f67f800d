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
  download: VoiceProgressEvent | null;
  error: string | null;
}

export const useModelActivity = create<ModelActivity>(() => ({
  busyModels: [],
  download: null,
  error: null,
}));

const set = useModelActivity.setState;
const showFailure = (error: unknown) => set({ error: formatIpcError(error) });

export const loadStatus = () => reloadVoiceStatus().catch(showFailure);

export function followDownloads(): Unsubscribe {
  return oruDesktop.voice.onProgress((event) => {
    set({ download: event.phase === "downloading" ? event : null });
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
    await oruDesktop.voice.install({ modelId, precision }).finally(followDownloads());
    await oruDesktop.voice.select({ modelId, precision });
  }, modelId);
