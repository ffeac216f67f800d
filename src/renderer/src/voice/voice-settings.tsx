import { Tabs } from "@base-ui/react/tabs";
import { Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { SettingRow } from "@renderer/kit/setting-row";
import { precisionForRuntime, resolveVoiceRuntime, VOICE_DEVICES } from "@shared/voice/voice-device";
import { modelInUse } from "@shared/voice/voice-status";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { chooseDevice, followDownloads, loadStatus, useModelActivity } from "./model-actions";
import { type GpuProbeResult, probeGpu } from "./speech/gpu-probe";
import { VoiceModelRow } from "./voice-model-row";
import { useVoiceStatus } from "./voice-status-store";

/** Where dictation runs, and its models. Everything here takes effect at once, without Save. */
export function VoiceSettings() {
  const { t } = useTranslation();
  const status = useVoiceStatus((state) => state.status);
  const error = useModelActivity((state) => state.error);
  const [gpu, setGpu] = useState<GpuProbeResult | null>(null);

  useEffect(() => {
    void loadStatus();
    void probeGpu().then(setGpu);
    return followDownloads();
  }, []);

  const failure = error !== null && (
    <Notice variant="bad" className="my-2">
      {error}
    </Notice>
  );
  if (!status || !gpu) return failure || <p className="small quiet">{t("common.loading")}</p>;

  const runtime = resolveVoiceRuntime(status.device, gpu.available);
  const runsOn =
    runtime === "gpu"
      ? t("settings.voice.runtimeGpu", { name: gpu.name ?? t("settings.voice.gpuUnnamed") })
      : t(status.device === "cpu" ? "settings.voice.runtimeCpu" : "settings.voice.runtimeCpuNoGpu");

  return (
    <div>
      <p className="small quiet">{t("settings.voice.intro")}</p>
      <SettingRow label={t("settings.voice.runOn")} hint={runsOn}>
        {(naming) => (
          <Tabs.Root value={status.device} onValueChange={(device) => chooseDevice(device)}>
            <Tabs.List className="segments" {...naming}>
              {VOICE_DEVICES.map((device) => (
                <Tabs.Tab key={device} value={device}>
                  {t(`settings.voice.device.${device}`)}
                </Tabs.Tab>
              ))}
            </Tabs.List>
          </Tabs.Root>
        )}
      </SettingRow>
      {status.restartRequired && (
        <Notice variant="warn" className="my-2">
          {t("settings.voice.restartRequired")}
        </Notice>
      )}
      {failure}
      <Items roomy>
        {status.catalog.map((model) => (
          <VoiceModelRow
            key={model.id}
            model={model}
            precision={precisionForRuntime(runtime)}
            installed={status.installed.find(({ id }) => id === model.id)?.precision}
            selected={model.id === modelInUse(status)?.model.id}
          />
        ))}
      </Items>
    </div>
  );
}
