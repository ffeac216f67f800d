export const VOICE_DEVICES = ["auto", "cpu", "gpu"] as const;

export type VoiceDevice = (typeof VOICE_DEVICES)[number];

export function isVoiceDevice(value: unknown): value is VoiceDevice {
  return VOICE_DEVICES.some((device) => device === value);
}

/** The switches also change how the page is drawn, so whoever chose the processor is spared them. */
export function needsLinuxGpuSwitches(platform: string, device: VoiceDevice): boolean {
  return platform === "linux" && device !== "cpu";
}
