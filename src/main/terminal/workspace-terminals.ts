import type { TerminalExit, TerminalStartResult } from "@shared/terminal/types";
import { type TerminalOptions, TerminalService } from "./terminal-service";

/** At most one shell for each workspace. The host owns them, so they run on while the user looks elsewhere. */
export class WorkspaceTerminals {
  private readonly entries = new Map<string, { service: TerminalService; result: TerminalStartResult }>();

  constructor(private readonly createService = () => new TerminalService()) {}

  /** Starts the workspace's shell, or answers with the one that already runs. */
  start(
    workspaceId: string,
    options: TerminalOptions,
    onData: (data: string) => void,
    onExit: (exit: TerminalExit) => void,
  ): TerminalStartResult {
    const running = this.entries.get(workspaceId);
    if (running) return running.result;
    const service = this.createService();
    const result = service.start(options, onData, (exit) => {
      if (this.entries.get(workspaceId)?.service === service) this.entries.delete(workspaceId);
      onExit(exit);
    });
    this.entries.set(workspaceId, { service, result });
    return result;
  }

  write(workspaceId: string, text: string): void {
    this.entries.get(workspaceId)?.service.write(text);
  }

  resize(workspaceId: string, cols: number, rows: number): void {
    this.entries.get(workspaceId)?.service.resize(cols, rows);
  }

  get runPrograms(): boolean {
    return [...this.entries.values()].some(({ service }) => service.runsProgram);
  }

  stop(workspaceId: string): void {
    const entry = this.entries.get(workspaceId);
    this.entries.delete(workspaceId);
    entry?.service.stop();
  }

  stopAll(): void {
    for (const workspaceId of this.entries.keys()) this.stop(workspaceId);
  }
}
