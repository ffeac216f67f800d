import { createStaleGuard } from "@shared/util/stale-guard";
import type { VoiceStatus } from "@shared/voice/voice-status";
import { create } from "zustand";

/** Shared by the settings and the composer, so that a download which ends later makes the microphone ready. */
export const useVoiceStatus = create<{ status: VoiceStatus | null }>(() => ({ status: null }));

const requests = createStaleGuard();

/** When it fails, the status stays as it was. */
export async function reloadVoiceStatus(): Promise<void> {
  const isLatest = requests.begin();
  const status = await oruDesktop.voice.status();
  if (isLatest()) useVoiceStatus.setState({ status });
}

/** The microphone button has opened the settings, in which the voice section lies far down. */
export const useSetUpRequested = create<boolean>(() => false);
