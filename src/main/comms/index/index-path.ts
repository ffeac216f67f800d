import { homedir } from "node:os";
import { join } from "node:path";

/** The index that the comms tool keeps. */
export const commsIndexPath = (): string =>
  process.env.MORLEX_COMMS_INDEX || join(homedir(), ".local/share/morlex-comms/index/comms.sqlite");
