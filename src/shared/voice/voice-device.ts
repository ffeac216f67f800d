import type { VoicePrecision } from "./voice-models";

export const VOICE_DEVICES = ["auto", "cpu", "gpu"] as const;

export type VoiceDevice = (typeof VOICE_DEVICES)[number];

export function isVoiceDevice(value: unknown): value is VoiceDevice {
  return VOICE_DEVICES.some((device) => device === value);
}

/** The switches also change how the page is drawn, so whoever chose the processor is spared them. */
export function needsLinuxGpuSwitches(platform: string, device: VoiceDevice): boolean {
  return platform === "linux" && device !== "cpu";
}

/** Where a model runs. */
type VoiceRuntime = "cpu" | "gpu";

/** The failure of a model's GPU version on a machine without a graphics card. */
export const VOICE_NEEDS_GPU_ERROR = "voice-needs-gpu";

export function resolveVoiceRuntime(device: VoiceDevice, gpuAvailable: boolean): VoiceRuntime {
  return device !== "cpu" && gpuAvailable ? "gpu" : "cpu";
}

export function precisionForRuntime(runtime: VoiceRuntime): VoicePrecision {
  return runtime === "gpu" ? "fp16" : "int8";
}

export function runtimeForPrecision(precision: VoicePrecision): VoiceRuntime {
  return precision === "fp16" ? "gpu" : "cpu";
}
