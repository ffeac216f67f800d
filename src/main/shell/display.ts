/**
 * Only Linux is tested for a display: X11 or Wayland will do.
 */
export function hasDisplay(): boolean {
  return process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);
}
