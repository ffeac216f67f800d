import { createHash } from "node:crypto";
import { mkdirSync, renameSync, writeFileSync } from "node:fs";
import { basename, join } from "node:path";
import { writePastSession } from "./past-session.js";
import { Session } from "./session.js";

export const workflowHome = (kind, env = process.env) => join(env.HOME, `.${kind}`, "workflows");

export function runsDirectory(kind, cwd, env = process.env) {
  const slug = basename(cwd)
    .toLowerCase()
    .replace(/[^a-z0-9._-]+/g, "-")
    .replace(/^-|-$/g, "");
  const hash = createHash("sha256").update(cwd).digest("hex");
  return join(
    workflowHome(kind, env),
    "projects",
    `${slug.slice(0, 48) || "project"}-${hash.slice(0, 12)}`,
    "runs",
  );
}

/** Writes a run's file, with the required fields that `run` leaves out, and returns its path. */
export function writeRun(directory, run) {
  const now = new Date().toISOString();
  const file = join(directory, `${run.runId}.json`);
  const record = { workflowName: "review", status: "completed", startedAt: now, updatedAt: now, ...run };
  mkdirSync(directory, { recursive: true });
  writeFileSync(`${file}.tmp`, JSON.stringify(record, null, 2));
  renameSync(`${file}.tmp`, file);
  return file;
}

/** The session that the extension keeps of one agent. `session` is as for `writePastSession`. */
export function writeAgentSession(runId, label, session, env = process.env) {
  const file = writePastSession(session, env);
  Session.open(session.kind ?? "oru", file).append("session_info", { name: `workflow:${runId} ${label}` });
  return file;
}
