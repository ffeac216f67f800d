/*
 * Decides at startup whether the GPU switches for Linux go on the command line, and later tells
 * whether another voice device needs a restart. The outcome of the startup decision stays in
 * module state, so the check compares the current settings with what the process really began
 * with.
 */
import { readFileSync } from "node:fs";
import type { ShellApp } from "@main/shell/app-types";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { isVoiceDevice, needsLinuxGpuSwitches, type VoiceDevice } from "@shared/voice/voice-device";

let startedWithSwitches = false;

/** Straight from the file: switches count only before the shell starts, earlier than the settings are loaded. */
export function readVoiceDeviceSync(settingsPath: string): VoiceDevice {
  try {
    // A file holding a bare null throws here too, and ends in the default like a missing one.
    const { voiceDevice } = JSON.parse(readFileSync(settingsPath, "utf8"));
    return isVoiceDevice(voiceDevice) ? voiceDevice : DEFAULT_SETTINGS.voiceDevice;
  } catch {
    return DEFAULT_SETTINGS.voiceDevice;
  }
}

export function applyVoiceGpuSwitches(
  commandLine: Pick<ShellApp, "appendSwitch">,
  platform: string,
  device: VoiceDevice,
): void {
  startedWithSwitches = needsLinuxGpuSwitches(platform, device);
  if (!startedWithSwitches) return;
  commandLine.appendSwitch("enable-unsafe-webgpu");
  commandLine.appendSwitch("enable-features", "Vulkan");
}

export function voiceGpuRestartRequired(platform: string, device: VoiceDevice): boolean {
  // True in both directions: when switches are needed but absent, and when they were set but are
  // no longer wanted.
  return needsLinuxGpuSwitches(platform, device) !== startedWithSwitches;
}
