export interface TerminalSize {
  cols: number;
  rows: number;
}

export const DEFAULT_TERMINAL_SIZE: TerminalSize = { cols: 80, rows: 24 };

export interface TerminalStartResult {
  pid: number;
  shell: string;
  /** The folder the shell started in: the home folder when the workspace's is gone. */
  cwd: string;
}

export interface TerminalExit {
  exitCode: number;
  signal?: number;
}

export interface TerminalDataEvent {
  workspaceId: string;
  data: string;
}

export interface TerminalExitEvent extends TerminalExit {
  workspaceId: string;
}
