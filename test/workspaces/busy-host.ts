// A host that saves without a pause until it is killed, and prints the name of each workspace once it is saved.
import { writeSync } from "node:fs";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";

const WRITERS = 4;

const manager = new WorkspaceManager();
await manager.initialize();

async function addForever(writer: number): Promise<never> {
  for (let count = 0; ; count++) {
    const name = `${process.pid}-${writer}-${count}`;
    await manager.createWorkspace(name, `/projects/${"long-".repeat(500)}${name}`);
    writeSync(1, `${name}\n`);
  }
}

await Promise.all(Array.from({ length: WRITERS }, (_, writer) => addForever(writer)));
