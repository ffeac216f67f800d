// A host that is nothing but the shell and one window. It runs the functions that a test sends it, line by line.
import { createInterface } from "node:readline";
import { createShell } from "@main/shell/create-shell";
import type { Shell } from "@main/shell/shell";
import type { ShellWindow } from "@main/shell/window-types";

export interface BareHost {
  shell: Shell;
  window: ShellWindow;
  /** What happened, in order. */
  events: unknown[];
  note(event: unknown): void;
  /**
   * Tests change this and previewRoot while the host runs; the window's callbacks read them anew
   * at each call.
   */
  isTrusted: boolean;
  previewRoot: string | null;
}

const shell = createShell();
const events: unknown[] = [];
const note = (event: unknown) => void events.push(event);

shell.app.setUserDataPath(process.env.ORU_DESKTOP_USER_DATA_DIR!);
// A second instance ends here, before it has a window; its exit code shows that it was turned
// away.
if (!(await shell.app.requestInstanceLock())) shell.app.exit(7);
await shell.app.start();
shell.windows.serveScheme("oru-voice", async (url) =>
  url.endsWith("missing") ? new Response("Not found", { status: 404 }) : new Response(`answer to ${url}`),
);

const window = shell.windows.create({
  title: "Bare",
  iconPath: "",
  backgroundColor: "#0a0a0a",
  permissions: ["microphone", "clipboard-read", "clipboard-sanitized-write", "notifications"],
  // Centred in the given area: with 1920 by 1080 at 0, 0 the window lies at x 460 and y 190.
  place: ({ x, y, width, height }) => ({
    bounds: { x: x + (width - 1000) / 2, y: y + (height - 700) / 2, width: 1000, height: 700 },
    minWidth: 800,
    minHeight: 600,
  }),
  // The host is declared further down, so this may be called only after that line has run.
  isPreviewTrusted: (): boolean => host.isTrusted,
  previewRoot: (): string | null => host.previewRoot,
});
const host: BareHost = { shell, window, events, note, isTrusted: false, previewRoot: null };

window.onPageReset(() => note("reset"));
window.onOpenRequested((url) => note(`open ${url}`));
shell.app.onSecondInstance(() => note("second instance"));
shell.app.onAllWindowsClosed(shell.app.quit);
shell.windows.onFailure((error) => {
  console.error(error.message);
  shell.app.exit(1);
});

// Lines are not queued: a slow function does not hold up the next, and answers can come in another
// order than the calls.
createInterface(process.stdin).on("line", async (line) => {
  const { id, source, argument } = JSON.parse(line);
  try {
    // Code made this way sees the globals but not this module's variables, hence the host as a
    // parameter.
    const value = await new Function(`return ${source}`)()(host, argument);
    console.log(JSON.stringify({ id, value }));
  } catch (error) {
    console.log(JSON.stringify({ id, error: String(error) }));
  }
});
