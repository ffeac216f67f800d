import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import { z } from "zod";

export const terminalChannels = {
  start: request("terminal:start", text("workspaceId"), unchecked).returns<unknown>(),
  input: request("terminal:input", text("workspaceId"), text("data")).returns<unknown>(),
  resize: request(
    "terminal:resize",
    text("workspaceId"),
    z.object({ cols: z.number(), rows: z.number() }),
  ).returns<void>(),
  stop: request("terminal:stop", text("workspaceId")).returns<unknown>(),
  onData: event("event:terminal-data").carries<unknown>(),
  onExit: event("event:terminal-exit").carries<unknown>(),
};
