import { join } from "node:path";
import { hasDisplay } from "../display";
import type { Rectangle } from "../window-types";

export type Switch = [name: string, value?: string];

export interface BrowserOptions {
  profileDir: string;
  url: string;
  /** Everything the browser asks for goes through this loopback port. */
  proxyPort: number;
  bounds?: Rectangle;
  switches?: Switch[];
}

const FEATURE_LISTS = ["enable-features", "disable-features"];

const FIXED_SWITCHES: Switch[] = [
  ["remote-debugging-pipe"],
  ["proxy-bypass-list", "<-loopback>"],
  ["webrtc-ip-handling-policy", "disable_non_proxied_udp"],
  // With any other store the browser may open a keyring prompt and hang on it.
  ["password-store", "basic"],
  ["use-mock-keychain"],
  ["no-first-run"],
  ["no-default-browser-check"],
  ["disable-background-networking"],
  ["disable-component-update"],
  ["disable-extensions"],
  ["disable-sync"],
  // A window in the tray goes on working at full speed.
  ["disable-background-timer-throttling"],
  ["disable-renderer-backgrounding"],
  ["disable-backgrounding-occluded-windows"],
  ["disable-features", "BackForwardCache,OverscrollHistoryNavigation"],
  // A second page process, started beside the first and kept for a preview that may never be opened.
  ["disable-features", "SpareRendererForSitePerProcess"],
  // Hides the bar that warns of unusual switches.
  ["test-type"],
  ["class", "morlex-oru"],
];

function displaySwitches(): Switch[] {
  if (!hasDisplay())
    return [
      ["headless", "new"],
      ["screen-info", "{1920x1080}"],
    ];
  // X11 wherever there is one, XWayland too: only there can a window be hidden.
  return process.platform === "linux" ? [["ozone-platform", process.env.DISPLAY ? "x11" : "wayland"]] : [];
}

function boundsSwitches({ x, y, width, height }: Rectangle): Switch[] {
  return [
    ["window-position", `${x},${y}`],
    ["window-size", `${width},${height}`],
  ];
}

export function browserArguments({
  profileDir,
  url,
  proxyPort,
  bounds,
  switches = [],
}: BrowserOptions): string[] {
  const server = `127.0.0.1:${proxyPort}`;
  const values = new Map<string, string | undefined>([
    ["user-data-dir", profileDir],
    ["disk-cache-dir", join(profileDir, "cache")],
    ["proxy-server", `http://${server}`],
    // A company's policy may put its own proxy in place of ours. The page is still found then, and nothing else.
    ["host-resolver-rules", `MAP *.localhost:80 ${server}, MAP ${server} ${server}, MAP * ~NOTFOUND`],
    ["app", url],
  ]);
  // The browser refuses to start sandboxed as root. Everybody else always gets the sandbox.
  if (process.getuid?.() === 0) values.set("no-sandbox", undefined);

  const placement = bounds ? boundsSwitches(bounds) : [];
  for (const [name, value] of [...FIXED_SWITCHES, ...displaySwitches(), ...placement, ...switches]) {
    // Of several feature lists the browser would honour only the last.
    const earlier = FEATURE_LISTS.includes(name) && values.get(name);
    values.set(name, earlier ? `${earlier},${value}` : value);
  }
  return Array.from(values, ([name, value]) => (value === undefined ? `--${name}` : `--${name}=${value}`));
}
