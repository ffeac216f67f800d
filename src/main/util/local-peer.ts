import { readFile } from "node:fs/promises";
import type { Socket } from "node:net";

/** 127.0.0.1 as the system's tables have it for the two kinds of sockets. */
const LOOPBACK = ["0100007F", "0000000000000000FFFF00000100007F"];
const OWNER_COLUMN = 7;

const hexPort = (port = 0) => port.toString(16).toUpperCase().padStart(4, "0");

const readTable = (name: string) => readFile(`/proc/net/${name}`, "utf8").catch(() => "");

/** Whether it is a program of our own user that has connected over 127.0.0.1. Only Linux tells; elsewhere it counts as so. */
export async function isOwnPeer({ remotePort, localPort }: Socket): Promise<boolean> {
  if (process.platform !== "linux") return true;
  const ends = LOOPBACK.map((host) => ` ${host}:${hexPort(remotePort)} ${host}:${hexPort(localPort)} `);
  const connections = (await Promise.all(["tcp", "tcp6"].map(readTable))).join("").split("\n");
  const peer = connections.find((line) => ends.some((pair) => line.includes(pair)));
  return peer?.trim().split(/\s+/)[OWNER_COLUMN] === String(process.getuid?.());
}
