// node test/demo/fill-workspaces.mjs, in the environment that the application will have
import { join } from "node:path";
import { loadProgram } from "../stand-ins/bundled-program.mjs";

const { fillWorkspaces } = await loadProgram(
  join(import.meta.dirname, "workspaces/fill-workspaces.ts"),
  "demo-workspaces",
);
await fillWorkspaces();
// The host's services would keep the process.
process.exit();
