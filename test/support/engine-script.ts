// What a test can tell the stand-in engine to do; test/stand-ins/engine/README.md explains each member.

interface Waiting {
  delayMs?: number;
  /** Waits until `engine.release(name)`. */
  hold?: string;
}

/** A regular expression's source; absent matches everything. */
interface Matching {
  match?: string;
  flags?: string;
}

interface Pace {
  chunk?: number;
  everyMs?: number;
  repeat?: number;
}

export interface ScriptedTool extends Waiting {
  name: string;
  id?: string;
  args?: Record<string, unknown>;
  /** Each is the whole text so far. */
  updates?: string[];
  everyMs?: number;
  result?: string;
  isError?: boolean;
  details?: unknown;
  write?: { path: string; content: string };
}

interface ScriptedSubagent extends Waiting {
  agent: string;
  task: string;
  /** Its work, one item every `everyMs`: a text that it says, or a tool that it uses. */
  work?: (string | Pick<ScriptedTool, "name" | "args" | "result" | "isError">)[];
  everyMs?: number;
  fails?: boolean;
}

interface ScriptedWorkflow {
  script?: string;
  result?: unknown;
  agents: (Waiting & { label: string; phase?: string; prompt?: string; answer?: string; result?: unknown })[];
}

export type Step =
  | ({ say: string } & Pace)
  | ({ think: string } & Pace)
  | { tool: ScriptedTool | ScriptedTool[]; ifDenied?: Step[] }
  | { dialog: { method: string; [member: string]: unknown } }
  | { emit: { type: string; [member: string]: unknown } }
  | { subagents: ScriptedSubagent[] }
  | { raw: string }
  | { sleep: number }
  | { hold: string }
  | { fail: string }
  | { exit: number; stderr?: string }
  | { hang: true }
  | { refuse: string; resultFirst?: boolean; resultHold?: string; afterAccepting?: boolean }
  | { local: string | true }
  | { unanswered: true };

interface StartBehaviour extends Waiting {
  answerProbe?: number;
  never?: boolean;
  stderr?: string;
  crash?: number;
  unknownModel?: string;
  unknownProvider?: string;
  noMarker?: boolean;
  ignoreTerm?: boolean;
  helper?: boolean;
  noGetSubagents?: boolean;
}

interface OneShot extends Matching, Waiting {
  text?: string;
  stopReason?: string;
  stderr?: string;
  exitCode?: number;
  /** Stays alive after answering. */
  linger?: boolean;
}

export interface EngineScript {
  start?: StartBehaviour;
  turns?: (Matching & { steps: Step[] })[];
  /** By command type. */
  replies?: Record<string, Waiting & { data?: unknown; error?: string; exit?: number }>;
  commands?: { name: string; description?: string; source?: string; path?: string }[];
  templates?: Record<string, string>;
  compact?: Waiting;
  bash?: Waiting & { output?: string; exitCode?: number };
  oneShots?: OneShot[];
  /** By name. */
  workflows?: Record<string, ScriptedWorkflow>;
}
