/*
 * Builds rows with workable defaults and puts them in a temporary SQLite file, which is opened as
 * the code under test would open it. Names are hashed into IDs, so a message and its suggestion
 * agree on ID and hash when both are made from one name.
 */
import { join } from "node:path";
import { CommsDatabase } from "@main/comms/index/comms-database";
import { sha256 } from "@main/util/digest";
import { tempDir } from "@test/support/sandbox";
import { onTestFinished } from "vitest";
import { createIndex, type Row } from "../../stand-ins/comms/index/schema";

export const idOf = (name: string): string => sha256(name);

export const daysAgo = (days: number): string => new Date(Date.now() - days * 86_400_000).toISOString();

/**
 * Counts forward by negating the days, then keeps the first ten characters of the ISO time, which
 * is the UTC date.
 */
export const dayIn = (days: number): string => daysAgo(-days).slice(0, 10);

/** A message of a chat with Ada, an hour old. */
export const message = (name: string, changes: Row = {}): Row => ({
  id: idOf(name),
  at: daysAgo(1 / 24),
  channel: "email",
  account: "work",
  chat_id: "email:work:t1",
  chat_name: "Team",
  sender: "Ada <ada@example.test>",
  from_me: 0,
  text: name,
  hash: idOf(`hash of ${name}`),
  ...changes,
});

/** The classification of the message of that name. */
export const suggestion = (name: string, result: object | string, changes: Row = {}): Row => ({
  message_id: idOf(name),
  result,
  review_state: "pending",
  hash: idOf(`hash of ${name}`),
  policy: "comms-focus/5",
  ...changes,
});

/**
 * Call it while a test runs, since closing the database hangs on that test's end.
 */
export function openIndex(tables: Record<string, Row[]>): CommsDatabase {
  const path = join(tempDir(), "comms.sqlite");
  createIndex(path, tables);
  const db = new CommsDatabase(path);
  onTestFinished(() => db.close());
  return db;
}
