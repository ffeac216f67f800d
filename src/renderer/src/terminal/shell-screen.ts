import { quietly } from "@renderer/store/quietly";
import { subscribeAppliedTheme } from "@renderer/themes/apply-theme";
import { formatIpcError } from "@renderer/util/ipc-error";
import { openExternal } from "@renderer/util/open-external";
import { t } from "@shared/i18n/translate";
import { FitAddon } from "@xterm/addon-fit";
import { Unicode11Addon } from "@xterm/addon-unicode11";
import { WebLinksAddon } from "@xterm/addon-web-links";
import { Terminal } from "@xterm/xterm";
import { boundCounts } from "./bound-counts";
import { isNativeClipboardShortcut } from "./clipboard-keys";
import { OutputBacklog } from "./output-backlog";
import { buildTerminalTheme } from "./terminal-theme";
import "@xterm/xterm/css/xterm.css";

const FONT_FAMILY = '"JetBrains Mono Variable", "JetBrains Mono", "Fira Code", "Cascadia Code", monospace';
const INTERRUPT = "\x03";
/** The one that ends a paste would let the rest of it run. */
const CONTROL_CHARACTERS = /(?![\t\n])\p{Cc}/gu;

/** The emulator measures its cells once, so the font has to be there before it opens. */
export const loadTerminalFont = () => quietly(document.fonts.load(`1em ${FONT_FAMILY}`));

// The emulator's own handlers fill in a blank window, and ours opens none.
const openLink = (_event: MouseEvent, url: string) => openExternal(url);

interface ShellScreenOptions {
  workspaceId: string;
  container: HTMLElement;
  fontSize: number;
  onShellName(name: string): void;
}

/** An emulator in `container`, joined to the host's shell of one workspace. */
export class ShellScreen {
  readonly emulator: Terminal;
  private readonly fitAddon = new FitAddon();
  private readonly output: OutputBacklog;
  private readonly subscriptions: (() => void)[];
  /** From the moment a start is asked for: the host takes calls in order, so keys may follow at once. */
  private running = false;
  private disposed = false;

  constructor(private readonly options: ShellScreenOptions) {
    const { workspaceId, container, fontSize } = options;
    // What screen readers call the field that takes the keys.
    Terminal.strings.promptLabel = t("terminal.title");
    const emulator = new Terminal({
      cursorBlink: true,
      convertEol: true,
      fontFamily: FONT_FAMILY,
      fontSize,
      theme: buildTerminalTheme(),
      // The palette's black is the background, and a theme's yellow or blue is not made for text.
      minimumContrastRatio: 4.5,
      linkHandler: { activate: openLink },
      allowProposedApi: true,
    });
    this.emulator = emulator;
    boundCounts(emulator);
    this.output = new OutputBacklog(emulator);
    emulator.loadAddon(this.fitAddon);
    emulator.loadAddon(new WebLinksAddon(openLink));
    // Shells count an emoji as two cells, the emulator's built-in table as one.
    emulator.loadAddon(new Unicode11Addon());
    emulator.unicode.activeVersion = "11";
    emulator.open(container);
    emulator.attachCustomKeyEventHandler(
      (event) => !isNativeClipboardShortcut(event, oruDesktop.system.platform, emulator.hasSelection()),
    );
    emulator.onData((data) => {
      if (data === INTERRUPT) this.output.skipFlood();
      if (this.running) void quietly(oruDesktop.terminal.input(workspaceId, data));
      else void this.startShell();
    });

    const pasting = new AbortController();
    // Before the emulator takes it as it is.
    const takePaste = (event: ClipboardEvent) => {
      event.preventDefault();
      event.stopPropagation();
      this.paste(event.clipboardData?.getData("text/plain") ?? "");
    };
    container.addEventListener("paste", takePaste, { capture: true, signal: pasting.signal });
    const sizeObserver = new ResizeObserver(() => this.fitAndResize());
    sizeObserver.observe(container);
    this.subscriptions = [
      () => pasting.abort(),
      () => sizeObserver.disconnect(),
      oruDesktop.terminal.onData((event) => {
        if (event.workspaceId === workspaceId) this.output.add(event.data);
      }),
      oruDesktop.terminal.onExit((event) => {
        if (event.workspaceId !== workspaceId) return;
        this.running = false;
        this.output.add(`\n[process exited with code ${event.exitCode}]\n${t("terminal.restartHint")}\n`);
      }),
      subscribeAppliedTheme(() => {
        emulator.options.theme = buildTerminalTheme();
      }),
    ];
  }

  async startShell(): Promise<void> {
    if (this.running) return;
    this.running = true;
    // After a page reload the host answers with the old shell, which learns the size only from this.
    this.fitAndResize();
    const { cols, rows } = this.emulator;
    try {
      const { shell } = await oruDesktop.terminal.start(this.options.workspaceId, { cols, rows });
      if (!this.disposed) this.options.onShellName(shell.replace(/^.*[/\\]/, ""));
    } catch (error) {
      this.running = false;
      if (!this.disposed) this.output.add(`Failed to start terminal: ${formatIpcError(error)}\n`);
    }
  }

  paste(text: string): void {
    this.emulator.paste(text.replace(CONTROL_CHARACTERS, ""));
  }

  /** Sends nothing while the container is hidden. */
  fitAndResize(): void {
    const { workspaceId, container } = this.options;
    if (container.clientWidth === 0 || container.clientHeight === 0) return;
    this.fitAddon.fit();
    const { cols, rows } = this.emulator;
    void quietly(oruDesktop.terminal.resize(workspaceId, cols, rows));
  }

  setFontSize(fontSize: number): void {
    if (fontSize === this.emulator.options.fontSize) return;
    this.emulator.options.fontSize = fontSize;
    this.fitAndResize();
  }

  /** Ends the shell too. */
  dispose(): void {
    this.disposed = true;
    for (const unsubscribe of this.subscriptions) unsubscribe();
    void quietly(oruDesktop.terminal.stop(this.options.workspaceId));
    this.output.clear();
    this.emulator.dispose();
  }
}
