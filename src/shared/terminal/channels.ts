/*
 * Declares the requests that start, feed, resize and stop a workspace's terminal, and the events
 * that carry its output and exit. Start and resize share one size schema, but only start accepts
 * something other than a record.
 */
import { record, text } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import { isObject } from "@shared/util/guards";
import { z } from "zod";
import {
  DEFAULT_TERMINAL_SIZE,
  type TerminalDataEvent,
  type TerminalExitEvent,
  type TerminalSize,
  type TerminalStartResult,
} from "./types";

const MAX_TERMINAL_DIMENSION = 10_000;

const invalid = { error: "Invalid terminal size" };
/**
 * Whole numbers from 1 to 10,000. A fraction, a zero and a string all fail with the same message.
 */
const dimension = z.int(invalid).min(1, invalid).max(MAX_TERMINAL_DIMENSION, invalid);

/**
 * Each side has its own default, so { cols: 120 } becomes 120 by 24, on a resize too.
 */
const size = record("terminal size", {
  cols: dimension.default(DEFAULT_TERMINAL_SIZE.cols),
  rows: dimension.default(DEFAULT_TERMINAL_SIZE.rows),
});

/** A value that is not a record counts as no options. */
const startOptions = z.preprocess(
  (options: Partial<TerminalSize> | undefined) => (isObject(options) ? options : {}),
  size,
);

export const terminalChannels = {
  start: request("terminal:start", text("workspaceId"), startOptions).returns<TerminalStartResult>(),
  input: request("terminal:input", text("workspaceId"), text("terminal input")).returns<void>(),
  resize: request("terminal:resize", text("workspaceId"), size).returns<void>(),
  stop: request("terminal:stop", text("workspaceId")).returns<void>(),
  onData: event("event:terminal-data").carries<TerminalDataEvent>(),
  onExit: event("event:terminal-exit").carries<TerminalExitEvent>(),
};
