import { useContextMenu } from "@renderer/kit/context-menu";
import { focusUnlessInDialog } from "@renderer/kit/dialog-focus";
import { IconButton } from "@renderer/kit/icon-button";
import { ResizeHandle } from "@renderer/kit/resize-handle";
import { SideHead } from "@renderer/kit/side-head";
import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { rememberMarkedCode } from "@renderer/util/clipboard";
import { Eraser, Maximize2, Minimize2, Terminal, X } from "lucide-react";
import { type MouseEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslation } from "react-i18next";
import { usesCtrlClipboardShortcuts } from "./clipboard-keys";
import styles from "./terminal.module.css";
import { buildTerminalContextMenu } from "./terminal-context-menu";
import { clampTerminalHeight, DEFAULT_TERMINAL_HEIGHT, MAX_TERMINAL_HEIGHT_RATIO } from "./terminal-height";
import { useShellScreen } from "./use-shell-screen";

export interface TerminalSessionProps {
  workspaceId: string;
  visible: boolean;
}

export function TerminalSession({ workspaceId, visible }: TerminalSessionProps) {
  const { t } = useTranslation();
  const { containerRef, screen, shellName } = useShellScreen(workspaceId);
  const { show, ContextMenuComponent } = useContextMenu();
  const panelRef = useRef<HTMLElement>(null);
  const [height, setHeight] = useState(DEFAULT_TERMINAL_HEIGHT);
  const maximized = useAppStore((state) => state.maximizedTerminals.includes(workspaceId));
  const focusRequested = useAppStore((state) => state.terminalFocusRequested);

  // Before it gets the focus: a key that comes earlier would only start it.
  useLayoutEffect(() => {
    if (visible) void screen?.startShell();
  }, [visible, screen]);

  useEffect(() => {
    if (!visible || !screen) return;
    const timer = setTimeout(() => screen.fitAndResize());
    return () => clearTimeout(timer);
  }, [visible, screen, maximized]);

  // Unasked, it leaves the focus where it is: with a change of project, what is typed next is mostly a message.
  // Asked, it takes it at once: the composer of the project left behind would hand it on meanwhile.
  useLayoutEffect(() => {
    if (visible && screen && focusRequested) focusUnlessInDialog(screen.emulator);
  }, [visible, screen, focusRequested]);

  // The shell takes Tab, so hiding the panel is the keyboard's way back to the conversation.
  useLayoutEffect(() => {
    if (!visible) return;
    const panel = panelRef.current;
    return () => {
      if (panel?.contains(document.activeElement) && !useAppStore.getState().terminalOpen)
        requestComposerFocus();
    };
  }, [visible]);

  function maximize(next: boolean) {
    if (next === maximized) return;
    useAppStore.getState().setTerminalMaximized(workspaceId, next);
    // The press on the button took the focus from the shell.
    useAppStore.setState({ terminalFocusRequested: true });
  }

  function drag(delta: number) {
    const panel = panelRef.current;
    if (!panel?.offsetParent) return;
    const dragged = clampTerminalHeight(panel.offsetHeight - delta, panel.offsetParent.clientHeight);
    // The next movement measures the panel again.
    flushSync(() => {
      setHeight(dragged);
      maximize(false);
    });
  }

  function showMenu(event: MouseEvent) {
    if (!screen) return;
    const showShortcuts = usesCtrlClipboardShortcuts(oruDesktop.system.platform);
    const paste = (text: string) => screen.paste(text);
    show(event, buildTerminalContextMenu(screen.emulator, paste, showShortcuts));
  }

  return (
    <section
      ref={panelRef}
      data-terminal
      aria-label={t("terminal.title")}
      hidden={!visible}
      className={styles.terminal}
      style={maximized ? { flexBasis: "100%" } : { height, maxHeight: `${MAX_TERMINAL_HEIGHT_RATIO * 100}%` }}
    >
      <ResizeHandle axis="y" onResize={drag} />
      <SideHead
        lead={<Terminal className="icon" />}
        title={t("terminal.title")}
        note={shellName ?? t("terminal.title")}
      >
        <IconButton
          icon={Eraser}
          size="short"
          className="end"
          label={t("terminal.clearAriaLabel")}
          tooltip={t("terminal.clearTitle")}
          onClick={() => screen?.emulator.clear()}
        />
        <IconButton
          icon={maximized ? Minimize2 : Maximize2}
          size="short"
          label={t(maximized ? "terminal.restoreLabel" : "terminal.maximizeLabel")}
          onClick={() => maximize(!maximized)}
        />
        <IconButton
          icon={X}
          size="short"
          label={t("terminal.hideTitle")}
          onClick={useAppStore.getState().toggleTerminal}
        />
      </SideHead>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the control is the emulator's field inside */}
      <div
        ref={containerRef}
        className={styles.screen}
        onContextMenu={showMenu}
        onCopy={rememberMarkedCode}
      />
      {ContextMenuComponent}
    </section>
  );
}
