/*
 * Draws the voice section of the settings: the choice of device, the runtime that follows from it,
 * and a row for each model of the catalog. On mounting it loads the status, probes the GPU and
 * starts to follow downloads. The chosen device and the probe's answer together give the runtime,
 * which in turn sets the precision that the rows offer. Changes go out through `model-actions`,
 * and the section draws what the stores hold.
 */
import { Tabs } from "@base-ui/react/tabs";
import { Items } from "@renderer/kit/item";
import { Notice } from "@renderer/kit/notice";
import { SettingRow } from "@renderer/kit/setting-row";
import { bringIntoSight } from "@renderer/util/bring-into-sight";
import { precisionForRuntime, resolveVoiceRuntime, VOICE_DEVICES } from "@shared/voice/voice-device";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { chooseDevice, followDownloads, loadStatus, useModelActivity } from "./model-actions";
import { type GpuProbeResult, probeGpu } from "./speech/gpu-probe";
import { VoiceModelRow } from "./voice-model-row";
import { useSetUpRequested, useVoiceStatus } from "./voice-status-store";

/** Where dictation runs, and its models. Everything here takes effect at once, without Save. */
export function VoiceSettings() {
  const { t } = useTranslation();
  const status = useVoiceStatus((state) => state.status);
  const error = useModelActivity((state) => state.error);
  // Null means that the probe has not answered yet, which is not the same as an answer without a
  // GPU.
  const [gpu, setGpu] = useState<GpuProbeResult | null>(null);

  useEffect(() => {
    void loadStatus();
    void probeGpu().then(setGpu);
    const unfollow = followDownloads();
    return () => {
      unfollow();
      // It has been seen. A failure that comes later waits for the next visit.
      useModelActivity.setState({ error: null });
    };
  }, []);

  const section = useRef<HTMLDivElement>(null);
  // Waits for the status and the probe, since the element to scroll to is not drawn before. The
  // hook stands first in the chain, so that it is called in every render.
  const setUpRequested = useSetUpRequested() && status !== null && gpu !== null;
  // The request is cleared once it is served, or the next visit would scroll here again.
  useEffect(() => {
    if (!setUpRequested) return;
    section.current?.scrollIntoView();
    useSetUpRequested.setState(false);
  }, [setUpRequested]);

  const failure = error !== null && <Failure text={error} />;
  // Stays below all the hooks, which React needs in the same order in every render. A failure is
  // shown in place of the loading text.
  if (!status || !gpu) return failure || <p className="small quiet">{t("common.loading")}</p>;

  // The choice and the runtime can differ. If the user chose the CPU, the hint says so; if another
  // choice ends up there, the hint gives the missing GPU as the reason.
  const runtime = resolveVoiceRuntime(status.device, gpu.available);
  const runsOn =
    runtime === "gpu"
      ? t("settings.voice.runtimeGpu", { name: gpu.name ?? t("settings.voice.gpuUnnamed") })
      : t(status.device === "cpu" ? "settings.voice.runtimeCpu" : "settings.voice.runtimeCpuNoGpu");

  return (
    <div ref={section} className="scroll-mt-12">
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
        {status.catalog.map((model) => {
          // Undefined when the model is not among the installed ones.
          const installed = status.installed.find(({ id }) => id === model.id)?.precision;
          return (
            <VoiceModelRow
              key={model.id}
              model={model}
              precision={precisionForRuntime(runtime)}
              installed={installed}
              // A download that outlived a reload was not selected at its end, and needs its "Use".
              selected={model.id === status.selectedModel && installed === status.selectedPrecision}
            />
          );
        })}
      </Items>
    </div>
  );
}

/** The row that failed may be a screen further down. */
function Failure({ text }: { text: string }) {
  // React calls this ref with the element when it mounts, so a new text in a notice that is
  // already there does not scroll again.
  return (
    <div ref={bringIntoSight} className="my-2 scroll-my-4">
      <Notice variant="bad">{text}</Notice>
    </div>
  );
}
