import { readFile } from "node:fs/promises";
import type { Socket } from "node:net";

const LOOPBACK = "127.0.0.1";
/** As the system's tables have it for the two kinds of sockets. */
const LOOPBACK_ENTRIES = ["0100007F", "0000000000000000FFFF00000100007F"];
const OWNER_COLUMN = 7;
const INODE_COLUMN = 9;
/** Of a socket that its program has closed, which is listed as root's, whoever had it. */
const NO_INODE = "0";

const hexPort = (port = 0) => port.toString(16).toUpperCase().padStart(4, "0");

const readTable = (name: string) => readFile(`/proc/net/${name}`, "utf8").catch(() => "");

/** Whether it is a program of our own user that has connected over 127.0.0.1. Only Linux tells; elsewhere it counts as so. */
export async function isOwnPeer({ remoteAddress, remotePort, localPort }: Socket): Promise<boolean> {
  if (process.platform !== "linux") return true;
  // From another address of this machine, such as 127.0.0.2, anybody can use the port of one of our own connections.
  if (remoteAddress !== LOOPBACK) return false;
  const ends = LOOPBACK_ENTRIES.map(
    (host) => ` ${host}:${hexPort(remotePort)} ${host}:${hexPort(localPort)} `,
  );
  const connections = (await Promise.all(["tcp", "tcp6"].map(readTable))).join("").split("\n");
  const peer = connections.find((line) => ends.some((pair) => line.includes(pair)));
  const columns = peer?.trim().split(/\s+/) ?? [];
  return columns[OWNER_COLUMN] === String(process.getuid?.()) && columns[INODE_COLUMN] !== NO_INODE;
}
