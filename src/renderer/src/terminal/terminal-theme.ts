/*
 * Turns the custom properties on the document root into a colour table for the emulator. The
 * values are a snapshot of the moment of the call, so a change of theme needs another call.
 */
import type { ITheme } from "@xterm/xterm";

/** The emulator's colours, from those of the theme on screen. */
export function buildTerminalTheme(): ITheme {
  const style = getComputedStyle(document.documentElement);
  // An unset property reads as an empty string, which `||` replaces and `??` would let through.
  // Red and bright red read the same property, so they differ only when the fallbacks apply.
  const color = (name: string, fallback: string) => style.getPropertyValue(name).trim() || fallback;
  const background = color("--color-app", "#0a0a0a");
  const foreground = color("--color-primary", "#d4d4d4");
  return {
    background,
    foreground,
    cursor: foreground,
    cursorAccent: background,
    selectionBackground: color("--cm-selection-bg", "#3b82f666"),
    black: background,
    red: color("--color-error", "#ef4444"),
    green: color("--color-success", "#22c55e"),
    yellow: color("--color-warning", "#eab308"),
    blue: color("--color-accent", "#3b82f6"),
    magenta: color("--cm-keyword", "#a855f7"),
    cyan: color("--cm-link", "#06b6d4"),
    white: foreground,
    brightBlack: color("--color-muted", "#525252"),
    brightRed: color("--color-error", "#f87171"),
    brightGreen: color("--color-success", "#4ade80"),
    brightYellow: color("--color-warning", "#facc15"),
    brightBlue: color("--color-accent", "#60a5fa"),
    brightMagenta: color("--cm-keyword", "#c084fc"),
    brightCyan: color("--cm-link", "#22d3ee"),
    brightWhite: color("--color-secondary", "#ffffff"),
  };
}
