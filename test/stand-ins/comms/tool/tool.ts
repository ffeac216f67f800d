import { dirname, join } from "node:path";
import { CommsDatabase } from "@main/comms/index/comms-database";
import { openIndex, type WritableIndex } from "@main/comms/writer/index-writing";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import { openState, type State } from "../../hosted/state";

/** What every command works on. */
export interface Tool {
  /** The index, as the application reads it. */
  reads: CommsDatabase;
  index: WritableIndex;
  /** What only the tool itself knows: topics, links to hosted people, reviewed addresses. */
  own: State;
}

export type Fields = Record<string, string>;

/** By the pattern of its command line. A command that throws is refused. */
export type Commands = Record<string, (tool: Tool, fields: Fields) => CommsEnvelope>;

export function openTool(indexPath: string): Tool {
  return {
    reads: new CommsDatabase(indexPath),
    index: openIndex(indexPath),
    own: openState(join(dirname(indexPath), "tool.db")),
  };
}

export function closeTool({ reads, index, own }: Tool): void {
  reads.close();
  index.db.close();
  own.close();
}
