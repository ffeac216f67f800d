/**
 * Decides from plain values whether a closing window hides: no quit under way, tray switched on,
 * supported platform, icon available.
 */
export function trayIsSupported(platform: string): boolean {
  return platform === "win32" || platform === "linux";
}

interface CloseSituation {
  isQuitting: boolean;
  enabled: boolean;
  platform: string;
  trayAvailable: boolean;
}

export function shouldHideToTray({ isQuitting, enabled, platform, trayAvailable }: CloseSituation): boolean {
  return !isQuitting && enabled && trayIsSupported(platform) && trayAvailable;
}
