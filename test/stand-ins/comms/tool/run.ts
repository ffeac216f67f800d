/*
 * Runs one command line against the index at a path and returns its reply. The command groups are
 * merged into one table of patterns, and the first pattern that fits the arguments decides which
 * handler runs. Databases are opened for a single run and closed at its end.
 */
import { commsIndexPath } from "@main/comms/index/index-path";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { readCommand } from "./command-line";
import { documentCommands } from "./documents";
import { readCommands } from "./index-reads";
import { ownerCommands } from "./owner-decisions";
import { activityCommands } from "./person-activity";
import { contactCommands } from "./person-contacts";
import { sourceCommands } from "./sources";
import { closeTool, openTool, type Tool } from "./tool";
import { answerTopic } from "./topics/topics";

/**
 * A pattern that appears in two groups keeps the handler of the later one.
 */
const COMMANDS = {
  ...readCommands,
  ...ownerCommands,
  ...sourceCommands,
  ...documentCommands,
  ...activityCommands,
  ...contactCommands,
};

function answer(tool: Tool, args: string[], input: string): CommsEnvelope {
  // Topics don't go through the patterns, because their request arrives as JSON on standard input.
  if (args.join(" ") === "topics --json") return answerTopic(tool, JSON.parse(input));
  for (const [pattern, command] of Object.entries(COMMANDS)) {
    const fields = readCommand(pattern, args);
    if (fields) return command(tool, fields);
  }
  throw new Error(`There is no such command: ${args.join(" ")}`);
}

/** One run of the tool: its arguments and standard input, and what it prints. */
export function run(args: string[], input = "", indexPath = commsIndexPath()): CommsEnvelope {
  const tool = openTool(indexPath);
  // The databases are closed even if the command throws, and the error still reaches the caller.
  try {
    return answer(tool, args, input);
  } finally {
    closeTool(tool);
  }
}
