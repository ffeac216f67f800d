// A keyring and the hosted service, in a process that ends with the demo, however the demo ends.
import { mkdtempSync } from "node:fs";
import { join } from "node:path";
import { startBus, startKeyring } from "../support/private-keyring.mjs";

process.once("disconnect", () => process.exit());

const bus = await startBus();
process.once("exit", bus.stop);
const keyring = await startKeyring(bus.address, mkdtempSync(join(process.env.HOME, "runtime-")));
process.once("exit", keyring.stop);
console.log(JSON.stringify({ busAddress: bus.address }));

// Its first line names where it is reached.
await import("../stand-ins/hosted/run.mjs");
