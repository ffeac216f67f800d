// The thread that reads the texts of pages into blocks, and joins them.
import { parentPort } from "node:worker_threads";
import type { ThreadReply } from "@main/util/thread-client";
import { errorMessage } from "@shared/util/errors";
import { readText } from "./blocks/read-text";
import { joinedPage } from "./joining/joined-page";
import type { PageRequest } from "./page-text";

parentPort?.on("message", ({ id, ...request }: PageRequest & { id: number }) => {
  let reply: ThreadReply;
  try {
    reply = { id, value: "newer" in request ? joinedPage(request) : readText(request) };
  } catch (error) {
    reply = { id, message: errorMessage(error) };
  }
  parentPort?.postMessage(reply);
});
