/*
 * Answers the application's voice requests: status, install, cancel, remove and select. Installs
 * and removals of the same model take turns in a keyed queue, while one shared record of the
 * latest install lets a newer install, a cancel or a removal abort it. Progress goes out as
 * broadcast events, and a request that changed something is answered with a status read afresh
 * from the settings and the disk.
 */
import type { IpcContext } from "@main/ipc/context";
import { appLog } from "@main/log/app-log";
import { loadAppSettings, saveAppSettings } from "@main/settings/settings-store";
import { plainErrorMessage } from "@main/util/fs-errors";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { getVoiceModel, listVoiceModels, type VoiceModel } from "@shared/voice/voice-models";
import type { VoiceDownloadProgress, VoiceProgressEvent, VoiceStatus } from "@shared/voice/voice-status";
import { voiceGpuRestartRequired } from "./voice-gpu";
import { downloadVoiceModel } from "./voice-model-download";
import { listInstalledVoiceModels, removeVoiceModel } from "./voice-model-store";

const ZERO_PROGRESS: VoiceDownloadProgress = {
  completedFiles: 0,
  totalFiles: 0,
  receivedBytes: 0,
  totalBytes: null,
  currentFile: "",
};

/**
 * Throws for an id outside the catalogue, before it can become part of a folder path that a
 * download or a removal would empty.
 */
function knownModel(id: string): VoiceModel {
  const model = getVoiceModel(id);
  if (!model) throw new Error(`Unknown voice model: ${id}`);
  return model;
}

async function voiceStatus(): Promise<VoiceStatus> {
  const [settings, installed] = await Promise.all([loadAppSettings(), listInstalledVoiceModels()]);
  return {
    catalog: listVoiceModels(),
    installed,
    selectedModel: settings.voiceModel,
    selectedPrecision: settings.voicePrecision,
    device: settings.voiceDevice,
    restartRequired: voiceGpuRestartRequired(process.platform, settings.voiceDevice),
  };
}

export function registerVoiceHandlers({ handle, broadcast }: IpcContext): void {
  /** One install at a time; the newest wins. */
  let latestInstall: { modelId: string; cancellation: AbortController } | undefined;
  /** A model's folder is emptied only when the cancelled download has stopped writing into it. */
  const inTurn = createKeyedQueue();

  handle("voice:status", voiceStatus);

  handle("voice:install", async ({ modelId, precision }) => {
    const model = knownModel(modelId);
    if (!model.precisions.includes(precision))
      throw new Error(`${modelId} does not offer precision ${precision}`);
    const announce = (event: Omit<VoiceProgressEvent, "modelId" | "precision">) =>
      broadcast("event:voice-progress", { modelId, precision, ...event });

    // Aborted before the new install is queued: with the same model, its turn would otherwise come
    // only after the whole old download.
    latestInstall?.cancellation.abort();
    latestInstall = { modelId, cancellation: new AbortController() };
    // Taken now, because latestInstall may belong to a later request by the time the queue runs
    // this one.
    const { signal } = latestInstall.cancellation;
    try {
      // An install that was cancelled while it waited still gets its turn, but its first request
      // fails on the aborted signal, before the folder is touched.
      await inTurn(modelId, () =>
        downloadVoiceModel(model, precision, {
          signal,
          onProgress: (progress) => announce({ phase: "downloading", progress }),
        }),
      );
    } catch (error) {
      // A cancelled install ends here as well, with an error event and a rejected request.
      announce({ phase: "error", progress: ZERO_PROGRESS, error: plainErrorMessage(error) });
      appLog.error("voice", `Install of ${modelId}/${precision} failed`, error);
      throw error;
    }
    announce({ phase: "done", progress: ZERO_PROGRESS });
    return voiceStatus();
  });

  handle("voice:cancel", () => latestInstall?.cancellation.abort());

  handle("voice:remove", async (modelId) => {
    knownModel(modelId);
    // An install of another model goes on.
    if (latestInstall?.modelId === modelId) latestInstall.cancellation.abort();
    await inTurn(modelId, () => removeVoiceModel(modelId));
    // Cleared once the files are gone, so that the settings don't keep pointing at them. Another
    // selected model stays selected.
    if ((await loadAppSettings()).voiceModel === modelId) await saveAppSettings({ voiceModel: null });
    return voiceStatus();
  });

  handle("voice:select", async ({ modelId, precision }) => {
    // Null clears the selection and has no catalogue entry to check.
    if (modelId !== null) knownModel(modelId);
    await saveAppSettings({ voiceModel: modelId, voicePrecision: precision });
    return voiceStatus();
  });
}
