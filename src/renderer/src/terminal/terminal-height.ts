export const DEFAULT_TERMINAL_HEIGHT = 256;
export const MAX_TERMINAL_HEIGHT_RATIO = 0.8;
const MIN_TERMINAL_HEIGHT = 120;

/** In a very low column the upper bound wins. */
export function clampTerminalHeight(height: number, available: number): number {
  return Math.min(Math.max(height, MIN_TERMINAL_HEIGHT), Math.max(0, available * MAX_TERMINAL_HEIGHT_RATIO));
}
